/*
 * Decides whether the student is still to be asked today, and passes on what was told. The day of
 * the last answer is kept in storage and mirrored in loggedToday, which shows or hides the button.
 * While nothing is stored for today the server is asked too; its entry and one saved in the sheet
 * both end in remember(), which updates the tone, the storage and the signal together.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { MoodEntry } from '#contract/mood';
import { loading } from '#app/core/api/loading';
import { newDay } from '#app/core/new-day';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { moodLoggedDateKey } from '#app/core/session/storage-keys';
import { storage } from '#app/core/storage';
import { temporary } from '#app/core/temporary';
import { MoodApiService } from '../mood-api-service';
import { MoodFace } from '../mood-face/mood-face';
import { MoodToneStore } from '../mood-tone-store';
import { MoodDraft } from './mood-draft';
import { MoodSheet } from './mood-sheet';

const FADE_MS = 300;

/** Asks once a day how the student feels: a small button, and the sheet that it opens. */
@Component({
  selector: 'app-mood-prompt',
  imports: [MoodFace, MoodSheet],
  templateUrl: './mood-prompt.html',
  styleUrl: './mood-prompt.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoodPrompt {
  private readonly moodTone = inject(MoodToneStore);
  private readonly notifications = inject(NotificationCenterService);
  private readonly user = inject(AuthSessionService).user;
  /**
   * Read once, when the prompt is built, so that later answers can be matched to the student they
   * belong to.
   */
  private readonly studentId = this.user()?.id;

  protected readonly draft = new MoodDraft();
  protected readonly open = signal(false);
  protected readonly fading = temporary(false, FADE_MS);
  private readonly loggedToday = signal(isLoggedToday());
  /**
   * The fading keeps the button on the page for a moment after loggedToday has turned true.
   */
  protected readonly hasButton = computed(() => !this.loggedToday() || this.fading());

  constructor() {
    // Storage still holds yesterday's date then, so the comparison turns false and the button
    // returns.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => this.loggedToday.set(isLoggedToday()));
    const api = inject(MoodApiService);
    const today = loading({
      // Depends on both signals, so a new day or another student changes the question.
      question: () => (!this.loggedToday() && this.isTheirs()) || undefined,
      ask: () => api.getTodayMood(),
    });
    effect(() => {
      const entry = today.data(); // told elsewhere, or on a page that was left before the answer came
      // Untracked, as remember() reads the user, and a sign-in or sign-out should not run this
      // again. A null entry marks nothing: the student has yet to tell.
      if (entry) untracked(() => this.remember(entry));
    });
  }

  protected succeed(entry: MoodEntry | null) {
    this.notifications.toast('حالت ثبت شد', 'فردا دوباره بگو چطور بودی.', 'success');
    this.fading.show(true);
    this.remember(entry);
  }

  /** After a sign-out the next student is asked again. */
  private isTheirs = () => this.user()?.id === this.studentId;

  private remember(entry: MoodEntry | null) {
    // An answer that comes after a sign-out must neither set the tone nor mark the day for the
    // next student.
    if (!this.isTheirs()) return;
    this.moodTone.adopt(entry);
    storage.write(moodLoggedDateKey, todayText());
    this.loggedToday.set(true);
  }
}

/** The day of this device: Sat Sep 12 2026 */
const todayText = () => new Date().toDateString();
const isLoggedToday = () => storage.read(moodLoggedDateKey) === todayText();
