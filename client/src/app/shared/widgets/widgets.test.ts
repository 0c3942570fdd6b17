/*
 * Renders shared widgets and checks the text and elements that a user would get. Each test builds
 * its component through `show` and changes it later through the returned `set`. What lies outside
 * the widgets, such as the clock, `fetch` and the phone, is replaced where a test depends on it,
 * and stubbed globals are put back after each test.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { ScriptedPhone } from '#app/core/phone/testing/scripted-phone';
import { ConfirmDialog } from './confirm-dialog/confirm-dialog';
import { Icon } from './icon/icon';
import { IconSpriteService } from './icon/icon-sprite-service';
import { ProfileAvatar } from './profile-avatar/profile-avatar';
import { type SectionPhase, SectionState } from './section-state/section-state';
import { Sheet } from './sheet/sheet';
import { Xp } from './xp/xp';

type Inputs = Record<string, unknown>;

/**
 * Sets the inputs before the first change detection, since a required input throws when it is read
 * without a value. `set` renders synchronously, so the caller can read the element right after it.
 */
function show<T>(component: new () => T, inputs: Inputs) {
  const fixture = TestBed.createComponent(component);
  const set = (next: Inputs) => {
    for (const [name, value] of Object.entries(next)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
  };
  set(inputs);
  return { fixture, set, element: fixture.nativeElement as HTMLElement };
}

afterEach(() => vi.unstubAllGlobals());

describe('XP', () => {
  // The fake clock also moves along with real time, so the number in the middle of a count is not
  // exact.
  beforeEach(() => vi.useFakeTimers({ shouldAdvanceTime: true }));
  afterEach(() => vi.useRealTimers());

  it('celebrates a gain, and only a gain', () => {
    const { element, set, fixture } = show(Xp, { value: 1200 });
    // The timers and frames only change signals; the detection after them brings the change into
    // the element.
    const wait = (time: number) => (vi.advanceTimersByTime(time), fixture.detectChanges());
    const text = () => element.querySelector('.line')!.textContent;
    expect(text()).toBe('۱٬۲۰۰XP');

    set({ value: 1500 });
    wait(300);
    // Halfway through the 600 ms the number may be anywhere from 1200 to 1499, while the gain of
    // 300 stands there from the start.
    expect(text()).toMatch(/^۱٬[۲-۴][۰-۹]{2}XP\+۳۰۰$/);
    // The first child has the final number at once, without waiting for the count.
    expect(element.firstElementChild!.textContent).toBe('۱٬۵۰۰ امتیاز');
    // 650 ms after the change the count is over, but the gain stays for 900 ms. The next 300 ms
    // make it 950, and the gain is gone.
    wait(350);
    expect(text()).toBe('۱٬۵۰۰XP+۳۰۰');
    wait(300);
    expect(text()).toBe('۱٬۵۰۰XP');

    set({ value: 1400 });
    expect(text()).toBe('۱٬۴۰۰XP');
  });

  // A fraction is cut off, not rounded: 12.9 gives 12. What is negative, empty or null counts as
  // zero.
  it.each([
    [-5, '۰XP'],
    ['', '۰XP'],
    ['12.9', '۱۲XP'],
    [null, '۰XP'],
  ])('shows %o as %s', (value, text) => {
    expect(show(Xp, { value }).element.querySelector('.line')!.textContent).toBe(text);
  });
});

describe('an avatar', () => {
  const presets = [{ key: 'fox', name: 'روباه', gradient: 'red', emoji: '🦊' }];

  // Spaces before the name are skipped, an emoji counts as one letter although it takes two UTF-16
  // units, and a preset key that is not in the list leaves the letter in place.
  it.each([
    [{ name: '  ستاره ' }, 'س'],
    [{ name: '' }, '؟'],
    [{ name: '🌙 ماه' }, '🌙'],
    [{ name: 'ستاره', presets, presetKey: 'fox' }, '🦊'],
    [{ name: 'ستاره', presets, presetKey: 'bear' }, 'س'],
  ])('for %o shows %s', (inputs, text) => {
    expect(show(ProfileAvatar, inputs).element.textContent).toBe(text);
  });

  it('falls back when its photo does not load, and tries a new one', () => {
    const { element, set, fixture } = show(ProfileAvatar, { name: 'ستاره', imageUrl: 'gone.png' });
    // The failure is dispatched by hand, so the test does not depend on loading a picture. The new
    // address below resets `broken`, and the image is rendered again.
    element.querySelector('img')!.dispatchEvent(new Event('error'));
    fixture.detectChanges();
    expect([element.textContent, element.querySelector('img')]).toEqual(['س', null]);
    set({ imageUrl: 'new.png' });
    expect(element.querySelector('img')!.alt).toBe('ستاره');
  });
});

describe('icons', () => {
  // The sprite hangs in the document, outside any fixture, so the test bed would leave it there
  // for the next test.
  afterEach(() => document.getElementById('ketavo-icon-sprite')?.remove());

  it('come with one request, and stay away silently when it fails', async () => {
    const fetchSprite = vi.fn(async () => new Response('<svg><symbol id="bell"></symbol></svg>'));
    vi.stubGlobal('fetch', fetchSprite);
    const sprite = TestBed.inject(IconSpriteService);
    // The second call comes before the first has finished, and both have to share one request.
    await Promise.all([sprite.load(), sprite.load()]);
    expect(fetchSprite).toHaveBeenCalledOnce();
    expect((await sprite.symbol('bell'))?.id).toBe('bell');
    expect(await sprite.symbol('no such')).toBeNull();

    // A new module gives a new service, and the old sprite is removed as well, so that nothing
    // from the first load can answer for the failed one.
    TestBed.resetTestingModule();
    document.getElementById('ketavo-icon-sprite')!.remove();
    vi.stubGlobal('fetch', async () => Promise.reject(new Error('offline')));
    expect(await TestBed.inject(IconSpriteService).symbol('bell')).toBeNull();
  });

  it.each([
    ['0', 20],
    ['abc', 20],
    ['24', 24],
  ])('of size %o take %i px', (size, pixels) => {
    vi.stubGlobal('fetch', async () => new Response());
    expect(show(Icon, { name: 'bell', size }).element.style.width).toBe(`${pixels}px`);
  });
});

it('a dialog on its way out no longer confirms', () => {
  const { element, fixture } = show(ConfirmDialog, { heading: 'حذف شود؟', message: 'برای همیشه' });
  const confirm = vi.fn();
  fixture.componentInstance.confirm.subscribe(confirm);
  const [, accept] = element.querySelectorAll('button');
  accept!.click();
  expect(confirm).toHaveBeenCalledOnce();

  // Escape sends the dialog on its way out, but its button can still be clicked here. The count
  // has to stay at the one call from before.
  accept!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  accept!.click();
  expect(confirm).toHaveBeenCalledOnce();
});

describe("the phone's back button", () => {
  let phone: ScriptedPhone;
  const remove = (fixture: ComponentFixture<unknown>) => fixture.destroy();

  // The provider has to be registered before the first `inject`, which fixes the test module. The
  // bridge is ready before any sheet or dialog opens.
  beforeEach(async () => {
    vi.stubGlobal('fetch', async () => new Response());
    phone = new ScriptedPhone();
    TestBed.configureTestingModule({ providers: [phone.provider] });
    await TestBed.inject(NativeBridgeService).init();
  });

  it('closes the upper one of two sheets, then the other', () => {
    const closed: string[] = [];
    for (const heading of ['lower', 'upper']) {
      const { fixture } = show(Sheet, { heading });
      fixture.componentInstance.closed.subscribe(() => (closed.push(heading), remove(fixture)));
    }
    phone.pressBack();
    expect(closed).toEqual(['upper']);
    phone.pressBack();
    expect(closed).toEqual(['upper', 'lower']);
  });

  it('leaves a dialog, but not while it is busy', () => {
    // Set on the root element, which outlives the fixture, so the test takes it off again at its
    // end.
    document.documentElement.dataset['motion'] = 'reduced';
    const { fixture, set } = show(ConfirmDialog, { heading: 'حذف شود؟', message: 'برای همیشه', busy: true });
    const cancel = vi.fn();
    fixture.componentInstance.cancel.subscribe(cancel);
    phone.pressBack();
    expect(cancel).not.toHaveBeenCalled();
    // A busy dialog still uses up the press; it must not go on and close the app.
    expect(phone.calls.flat()).not.toContain('App.exitApp');
    set({ busy: false });
    phone.pressBack();
    expect(cancel).toHaveBeenCalledOnce();
    delete document.documentElement.dataset['motion'];
  });
});

describe('a section', () => {
  // An owner is needed to put content into the slots and to listen for `retry` from a template.
  @Component({
    imports: [SectionState],
    changeDetection: ChangeDetectionStrategy.OnPush,
    template: `<app-section-state [phase]="phase()" [stale]="stale()" (retry)="retries = retries + 1">
      <p sectionLoading>loading</p>
      <p sectionEmpty>empty</p>
      <p>content</p>
    </app-section-state>`,
  })
  class Owner {
    readonly phase = input.required<SectionPhase>();
    readonly stale = input(false);
    retries = 0;
  }

  // Old content is announced only in phase ready: the first three rows are stale too, yet show no
  // notice.
  it.each<[SectionPhase, boolean, string[]]>([
    ['loading', true, ['loading']],
    ['error', true, ['بارگذاری نشد. اینترنت را بررسی کن و دوباره بزن.', 'دوباره تلاش کن']],
    ['empty', true, ['empty']],
    ['ready', false, ['content']],
    ['ready', true, ['به‌روزرسانی نشد؛ آخرین اطلاعات نشان داده می‌شود.', 'دوباره بزن', 'content']],
  ])('in phase %s, stale: %s, shows %o', (phase, stale, texts) => {
    const { fixture, element } = show(Owner, { phase, stale });
    // Faces that are not shown may still be in the element under a hidden ancestor, so they are
    // filtered out.
    const visible = [...element.querySelectorAll('p, button')].filter(each => !each.closest('[hidden]'));
    expect(visible.map(each => each.firstChild!.textContent!.trim())).toEqual(texts);
    element.querySelector('button')?.click();
    // In this table the rows with more than one text are those with a button, so one click gives
    // one retry there and none elsewhere.
    expect(fixture.componentInstance.retries).toBe(texts.length > 1 ? 1 : 0);
  });
});
