/*
 * Renders two components for real and checks what shows only in the DOM: the fallback for a broken
 * picture, and what is left in the body after destruction.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { BackToTop } from './back-to-top';
import { SocialLinks } from './social-links';

test('a network whose picture is missing shows its letter, the others keep theirs', async () => {
  const fixture = TestBed.createComponent(SocialLinks);
  await fixture.whenStable();
  const links = [...(fixture.nativeElement as HTMLElement).querySelectorAll('a')];
  // The event is sent by hand, so the test needs no failing request.
  links[2]!.querySelector('img')!.dispatchEvent(new Event('error'));
  await fixture.whenStable();
  // A loaded picture adds no text, hence the empty strings. Five entries also require that all
  // five networks have an address in operator.json.
  expect(links.map(link => link.textContent.trim())).toEqual(['', '', 'ب', '', '']);
});

test('the way back to the top leaves no mark on the page', async () => {
  const before = document.body.childElementCount;
  const open = async () => {
    const fixture = TestBed.createComponent(BackToTop);
    await fixture.whenStable();
    // Takes the fixture's own element out, so that the count shows only what the component added
    // to the body.
    (fixture.nativeElement as HTMLElement).remove();
    return fixture;
  };
  const fixture = await open();
  expect(document.body.childElementCount).toBe(before + 1);
  fixture.destroy();
  expect(document.body.childElementCount).toBe(before);

  const top = document.createElement('main');
  top.id = 'top';
  document.body.append(top);
  (await open()).destroy();
  // A sentinel that the page brought along isn't the component's to remove.
  expect(top.isConnected).toBe(true);
  top.remove();
});
