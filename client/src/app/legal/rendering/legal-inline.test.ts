/*
 * Renders one sentence with a strong part and a link through LegalInline, then clicks the link in
 * both modes. Each test calls show, which builds the component with an empty route table and
 * replaces Router.navigate by a spy, so nothing really navigates.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { expect, test, vi } from 'vitest';
import { legalLink, legalStrong } from '../documents/legal-document';
import { LegalSheetService } from '../legal-sheet-service';
import { toInlineParts } from './inline-parts';
import { LegalInline } from './legal-inline';

/**
 * ownPath is null here, so the link stays a page part. The returned target is a signal, and
 * reading it after a click gives the sheet's state at that time.
 */
async function show(mode: 'page' | 'sheet') {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const fixture = TestBed.createComponent(LegalInline);
  const items = [legalStrong('نبرد:'), ' «', legalLink('قوانین', '/terms#voice'), '» را بخوانید.'];
  fixture.componentRef.setInput('parts', toInlineParts(items, null));
  fixture.componentRef.setInput('mode', mode);
  await fixture.whenStable();
  const host = fixture.nativeElement as HTMLElement;
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  /** Whether the browser was left to follow the link. */
  const click = (init: MouseEventInit = {}) =>
    host
      .querySelector('a')!
      .dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...init }));
  return { host, navigate, click, target: TestBed.inject(LegalSheetService).target };
}

test('puts nothing between the parts of a sentence', async () => {
  const { host } = await show('page');
  expect(host.textContent).toBe('نبرد: «قوانین» را بخوانید.');
});

test('follows a link on the page, and in the sheet opens its document there', async () => {
  const page = await show('page');
  expect(page.click()).toBe(false);
  expect(page.navigate).toHaveBeenCalledWith(['/terms'], { fragment: 'voice' });
  // TestBed can't be configured again once it has created a component, so the second show needs
  // this reset.
  TestBed.resetTestingModule();

  const sheet = await show('sheet');
  expect(sheet.click()).toBe(false);
  expect(sheet.navigate).not.toHaveBeenCalled();
  expect(sheet.target()).toEqual({ key: 'terms', fragment: 'voice' });
});

test('leaves clicks for a new tab to the browser', async () => {
  const { host, click, target } = await show('sheet');
  const followed = vi.fn((event: Event) => event.preventDefault()); // jsdom can't navigate
  // The click bubbles up from the link, so the host hears it after the component's own handler and
  // counts it only if that handler didn't prevent it.
  host.addEventListener('click', event => event.defaultPrevented || followed(event));
  for (const init of [{ ctrlKey: true }, { metaKey: true }, { shiftKey: true }, { button: 1 }]) click(init);
  expect(followed).toHaveBeenCalledTimes(4);
  expect(target()).toBeNull();
});
