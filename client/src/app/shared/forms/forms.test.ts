/*
 * Puts the form controls together in one small host form and drives them through the DOM, as a
 * student's typing, keys and presses would. What the controls write back lands in the host's
 * signals, and what the host sets shows in the DOM after `detectChanges`. Each test starts with a
 * new form and a fake clock, which the held button depends on.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Field } from './field/field';
import { FieldControl } from './field-control';
import { Radio, RadioGroup } from './radio-group';
import { Select } from './select/select';
import { Stepper } from './stepper/stepper';
import { Switch } from './switch';

/**
 * The switch gets a constant and nobody listens to it, and the radios change only through their
 * click handlers. Two of the tests rest on that.
 */
@Component({
  imports: [Field, FieldControl, Radio, RadioGroup, Select, Stepper, Switch],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-field label="یادداشت" counted required [error]="error()">
      <textarea fieldControl maxlength="20" [(text)]="note"></textarea>
    </app-field>
    <app-select label="پایه" [options]="grades" [(value)]="grade" />
    <app-stepper label="دقیقه" repeats [min]="5" [max]="30" [by]="5" [(value)]="minutes" />
    <button appSwitch aria-label="یادآور" [checked]="false"></button>
    <div appRadioGroup aria-label="رنگ">
      <button appRadio [checked]="isBlue()" (click)="isBlue.set(true)">آبی</button>
      <button appRadio [checked]="!isBlue()" (click)="isBlue.set(false)">قرمز</button>
    </div>
  `,
})
class Form {
  readonly note = signal('سلام');
  readonly error = signal('');
  readonly grades = [
    { value: 12, label: 'دوازدهم' },
    { value: 11, label: 'یازدهم' },
  ];
  /**
   * Starts on the second option, so a list that merely showed its first one would be noticed.
   */
  readonly grade = signal(11);
  readonly minutes = signal(10);
  readonly isBlue = signal(true);
}

let fixture: ComponentFixture<Form>;
let form: Form;
const find = <T extends HTMLElement>(selector: string) =>
  (fixture.nativeElement as HTMLElement).querySelector<T>(selector)!;

beforeEach(() => {
  // The fake clock also moves along with real time, so code that waits for a timer doesn't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true });
  // Answers every request with an empty response, so no test reaches the network.
  vi.stubGlobal('fetch', async () => new Response());
  fixture = TestBed.createComponent(Form);
  form = fixture.componentInstance;
  fixture.detectChanges();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The new text has 4 + 1 + 4 = 9 characters of the 20 allowed, hence ۹ / ۲۰. The control points to
// its message by id, which has to be that of the note shown below it.
it('ties a control to its label and to what is wrong, and counts what is typed', () => {
  const control = find<HTMLTextAreaElement>('textarea');
  expect([control.value, find('label').getAttribute('for')]).toEqual(['سلام', control.id]);
  control.value = 'سلام دنیا';
  control.dispatchEvent(new Event('input'));
  form.error.set('کوتاه‌تر بنویس');
  fixture.detectChanges();
  expect([form.note(), find('.counter').textContent]).toEqual(['سلام دنیا', '۹ / ۲۰']);
  expect([control.ariaRequired, control.ariaInvalid]).toEqual(['true', 'true']);
  expect(control.getAttribute('aria-describedby')).toBe(find('.field-note').id);
});

// The value comes back as the number 12 from the options, not as the text a native select would
// hold.
it('shows the chosen option and gives the value of another', () => {
  const list = find<HTMLSelectElement>('select');
  expect(list.selectedIndex).toBe(1);
  list.selectedIndex = 0;
  list.dispatchEvent(new Event('change'));
  expect(form.grade()).toBe(12);
});

// Only the chosen button can be reached by Tab; the other has -1. As `isBlue` is set nowhere but
// in the click handlers, the arrow key has to end in a click on the other button.
it('a group of choices is one stop, in which the arrow keys choose', () => {
  const [blue, red] = find('[role=radiogroup]').querySelectorAll('button');
  expect([blue!.getAttribute('aria-checked'), blue!.tabIndex, red!.tabIndex]).toEqual(['true', 0, -1]);
  blue!.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }));
  expect(form.isBlue()).toBe(false);
});

it('goes on stepping while a button is held, up to its bound', () => {
  const [less, more] = find('app-stepper').querySelectorAll('button');
  // Renders after each move of the clock, so the new value and the disabled state reach the
  // stepper before the next step.
  const advance = (ms: number) => {
    vi.advanceTimersByTime(ms);
    fixture.detectChanges();
  };
  // The press itself steps from 10 to 15. Holding on takes it by fives to 30, where it stays
  // although the clock runs on, and the button is disabled.
  more!.dispatchEvent(new Event('pointerdown'));
  advance(0);
  expect(form.minutes()).toBe(15);
  advance(400);
  for (let i = 0; i < 5; i++) advance(90);
  expect([form.minutes(), more!.disabled]).toEqual([30, true]);
  more!.dispatchEvent(new Event('pointerup'));
  // A click without a pointer press before it still counts as one step: 30 - 5 = 25.
  less!.click(); // by key
  expect(form.minutes()).toBe(25);
});

// The click alone must not flip the switch: its owner still says false, so it stays off.
it('shows a switch as its owner has it, who may refuse', () => {
  const button = find('[role=switch]');
  button.click();
  fixture.detectChanges();
  expect(button.getAttribute('aria-checked')).toBe('false');
});
