/*
 * Runs the modal directives together in one page whose signals decide which panels exist. Each
 * test sets a signal, calls `settle` to render, and then looks at focus, `inert`, scrolling and
 * the place of elements in the document. Dismissing goes the whole way round: the panel emits, the
 * page clears its signal, and the next `settle` destroys the panel.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { AlwaysOnTop } from './always-on-top';
import { Modal } from './modal';
import { ModalCounter } from './modal-counter';
import { Overlay } from './overlay';

@Component({
  imports: [AlwaysOnTop, Modal, Overlay],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <button id="opener">open</button>
    @if (picker()) {
      <div appOverlay style="z-index: 700">
        <section appModal id="picker" (dismiss)="picker.set(false)"><i></i></section>
      </div>
    }
    @if (form()) {
      <div appOverlay style="z-index: 110">
        <section appModal id="form" [dismissible]="dismissible()" (dismiss)="form.set(false)">
          <button id="first" data-first-focus>first</button>
        </section>
      </div>
    }
    @if (dialog()) {
      <dialog appModal id="dialog" (dismiss)="dialog.set(false)"></dialog>
    }
    @if (question()) {
      <dialog appModal></dialog>
      <dialog appModal></dialog>
    }
    <p appAlwaysOnTop id="toasts"></p>
    @if (late()) {
      <p appOverlay id="late"></p>
    }
  `,
})
class Page {
  readonly picker = signal(false);
  readonly form = signal(false);
  readonly dismissible = signal(true);
  readonly dialog = signal(false);
  /**
   * Two dialogs hang on this one signal, so that a single render destroys both.
   */
  readonly question = signal(false);
  readonly late = signal(false);
}

const focused = () => document.activeElement?.id;
const find = (id: string) => document.getElementById(id);
/**
 * Sent from the focused element, it bubbles up to the one listener on the document, which asks the
 * uppermost modal to close.
 */
const pressEscape = () =>
  document.activeElement!.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
  );

let page: Page;
let settle: () => void;

beforeEach(() => {
  const fixture = TestBed.createComponent(Page);
  page = fixture.componentInstance;
  settle = () => fixture.detectChanges();
  // Only an element in the document can take the focus.
  document.body.append(fixture.nativeElement as HTMLElement);
  // What the environment of the tests lacks.
  Element.prototype.checkVisibility ??= () => true;
  settle();
  // A modal remembers what has the focus when it is created, so this must come before any opens.
  find('opener')!.focus();
});

it('lets only the uppermost modal be used, whichever opened last, and gives the focus back in turn', () => {
  page.picker.set(true);
  settle();
  page.form.set(true); // lies beneath
  settle();
  // The form opened last, but its layer's 110 sorts below the picker's 700, so the picker keeps
  // the focus.
  expect([focused(), find('form')!.inert, find('picker')!.inert]).toEqual(['picker', true, false]);
  expect(document.documentElement.style.overflow).toBe('hidden');

  pressEscape();
  settle();
  expect([find('picker'), focused(), find('form')!.inert]).toEqual([null, 'first', false]);
  pressEscape();
  settle();
  // The form was opened while the picker had the focus. When the picker closed, it handed its own
  // `openedFrom` on to the form, which is how the focus finds the opener.
  expect([find('form'), focused()]).toEqual([null, 'opener']);
  expect(document.documentElement.style.overflow).toBe('');
  expect(TestBed.inject(ModalCounter).open()).toBe(false);
});

it('keeps a modal open that only its own buttons close', () => {
  page.dismissible.set(false);
  page.form.set(true);
  settle();
  pressEscape();
  settle();
  expect(find('form')).not.toBeNull();
});

it('closes a panel when the browser is asked to go back', () => {
  const watchers: { onclose?: () => void }[] = [];
  // Both this and the class below must be in place before the form opens, as that is when they are
  // looked up.
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android');
  vi.stubGlobal(
    'CloseWatcher',
    class {
      onclose?: () => void;
      destroy = () => void watchers.splice(watchers.indexOf(this), 1);
      constructor() {
        watchers.push(this);
      }
    },
  );
  page.form.set(true);
  settle();
  // Taken off the list as if used up by the browser. Its handler sets up a successor before it
  // closes the panel.
  watchers.pop()!.onclose!();
  settle();
  // The list is empty only if the successor was destroyed along with the panel.
  expect([page.form(), watchers]).toEqual([false, []]);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('puts overlays into a native dialog while it makes the rest of the page unusable', () => {
  page.dialog.set(true);
  settle();
  page.late.set(true);
  settle();
  expect(find('dialog')!.contains(find('late'))).toBe(true);
  page.dialog.set(false);
  settle();
  expect(find('late')!.parentElement).toBe(document.body);
});

it('keeps what is always on top in the page when two dialogs close together', () => {
  const toasts = find('toasts')!;
  // As in browsers, which refuse to show what is not in the page.
  const showPopover = vi.fn(() => expect(toasts.isConnected).toBe(true));
  Object.assign(toasts, { showPopover, matches: () => false });
  page.question.set(true);
  settle();
  page.question.set(false);
  settle();
  // The check inside the mock proves nothing unless the mock is called.
  expect(showPopover).toHaveBeenCalled();
  expect(toasts.parentElement).toBe(document.body);
});
