/*
 * Lets the student choose mood and energy, write a note and save them. The choices live in the
 * draft that is passed in, and the draft's computed request tells whether they can be saved.
 * save() sends that request, emits saved on success and closes if the draft is still the same.
 * close() starts the leaving and emits closed once its time is over. Every delay goes through
 * later(), which ends it with the component.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { toPersianDigits } from '#contract/rules/digits';
import type { MoodEntry } from '#contract/mood';
import { moodNoteMax } from '#contract/rules/mood';
import { isUnauthorized } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { BuildLater } from '#app/shared/motion/build-later';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import { MoodApiService } from '../mood-api-service';
import { MoodFace } from '../mood-face/mood-face';
import type { MoodDraft } from './mood-draft';

const LEAVE_MS = 220;
const CALM_LEAVE_MS = 150;
/**
 * Time for the on-screen keyboard to come up before the foot is scrolled into view.
 */
const KEYBOARD_MS = 320;
const NOT_SAVED = 'ثبت نشد. لطفاً اینترنت را بررسی کنید و دوباره امتحان کنید.';

const moodOptions = [
  { value: 1, label: 'خیلی بد', tint: 'var(--color-error)' },
  { value: 2, label: 'بد', tint: 'var(--color-orange)' },
  { value: 3, label: 'معمولی', tint: 'var(--color-warning)' },
  { value: 4, label: 'خوب', tint: 'var(--color-success)' },
  { value: 5, label: 'عالی', tint: 'var(--color-primary)' },
];

/** Where the mood of the day is told. What is chosen stays in the draft when the sheet closes without saving. */
@Component({
  selector: 'app-mood-sheet',
  imports: [Backdrop, BuildLater, Fa, Field, FieldControl, MoodFace, SheetFrame, UiButton],
  templateUrl: './mood-sheet.html',
  styleUrl: './mood-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoodSheet {
  private readonly api = inject(MoodApiService);
  private readonly phone = inject(NativeBridgeService);
  private readonly destroy = inject(DestroyRef);
  /**
   * Owned by the parent, and changed here through its signals.
   */
  readonly draft = input.required<MoodDraft>();
  readonly saved = output<MoodEntry | null>();
  readonly closed = output();

  private readonly panel = viewChild('panel', { read: ElementRef });
  protected readonly moodOptions = moodOptions;
  protected readonly energyLevels = [1, 2, 3, 4, 5];
  protected readonly noteMax = moodNoteMax;
  /** Not before the panel is built: the first Persian date takes the platform a while. */
  protected readonly today = computed(() =>
    new Intl.DateTimeFormat('fa-IR', {
      weekday: 'long',
      day: 'numeric',
      month: 'long',
    }).format(),
  );

  protected readonly leaving = signal(false);
  protected readonly saving = saving();
  /**
   * False while a request runs, and until a mood is chosen: mood 0 gives no request.
   */
  protected readonly canSave = computed(() => !this.saving.busy() && !!this.draft().request());
  /** The mood that the Tab key reaches. */
  protected readonly moodTab = computed(() => this.draft().mood() || 1);

  protected pickMood(value: number) {
    this.draft().mood.set(value);
    void this.phone.tap();
  }

  protected pickEnergy(value: number) {
    this.draft().energy.set(value);
    void this.phone.tap();
  }

  /** The rows run from right to left. */
  protected onRadioKey(event: KeyboardEvent, group: 'mood' | 'energy') {
    // Left and down go one level up, right and up one level down. Other keys give undefined and
    // keep their usual effect.
    const step = { ArrowLeft: 1, ArrowDown: 1, ArrowRight: -1, ArrowUp: -1 }[event.key];
    if (!step) return;
    event.preventDefault();
    const current = group === 'mood' ? this.moodTab() : this.draft().energy();
    // The ends hold: left on 5 stays at 5. With no mood chosen the count starts from 1, so left
    // picks 2 and right picks 1.
    const value = clamp(current + step, 1, 5);
    if (group === 'mood') this.pickMood(value);
    else this.pickEnergy(value);
    // The focus moves along with the choice, without making the sheet jump.
    this.option(group, value)?.focus({ preventScroll: true });
  }

  /** The on-screen keyboard would hide the button that saves. */
  protected keyboardOpens(foot: HTMLElement) {
    this.later(KEYBOARD_MS, () => foot.scrollIntoView({ behavior: 'smooth', block: 'end' }));
  }

  protected save() {
    // Kept for the comparison below. The computed request stays the same object until mood, energy
    // or note changes.
    const request = this.draft().request();
    if (!request) return;
    this.saving.run(this.api.logMood(request.moodLevel, request.energyLevel, request.notes), {
      fallback: NOT_SAVED,
      done: entry => {
        // Emitted even if the sheet stays open, since this mood has been saved.
        this.saved.emit(entry);
        // A note changed during the request makes a new object, so the sheet stays open for
        // another save. close() does nothing while saving is busy, so this counts on busy having
        // ended before done is called.
        if (this.draft().request() === request) this.close(); // else there is more to be saved
      },
      failed: failure => {
        // When the session has ended, the message is set here and true is returned. Other failures
        // return false and have the fallback above.
        const isSignedOut = isUnauthorized(failure);
        if (isSignedOut) this.saving.fail(NOT_SAVED);
        return isSignedOut;
      },
    });
  }

  protected close() {
    // A second call would emit closed twice, and during a save the sheet waits for the answer.
    if (this.leaving() || this.saving.busy()) return;
    this.leaving.set(true);
    this.later(prefersReducedMotion() ? CALM_LEAVE_MS : LEAVE_MS, () => this.closed.emit());
  }

  protected energyName = (level: number) => toPersianDigits(`انرژی ${level} از 5`);

  private option(group: 'mood' | 'energy', value: number) {
    // Counts on the template: the group's name is a class around its radios, and they stand in
    // order from 1 to 5. Gives undefined while there is no panel.
    return (this.panel()?.nativeElement as HTMLElement | undefined)?.querySelectorAll<HTMLElement>(
      `.${group} [role=radio]`,
    )[value - 1];
  }

  private later(milliseconds: number, act: () => void) {
    const timer = setTimeout(act, milliseconds);
    // A sheet removed early neither scrolls nor emits afterwards.
    this.destroy.onDestroy(() => clearTimeout(timer));
  }
}
