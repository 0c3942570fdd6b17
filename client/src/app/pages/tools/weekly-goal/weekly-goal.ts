/*
 * Weighs the seconds studied this week against a goal in minutes. The goal is kept in device
 * storage, the seconds come from the study service, and the computed values follow whichever
 * changes.
 */
import { computed, inject, signal } from '@angular/core';
import { loading } from '#app/core/api/loading';
import { storage } from '#app/core/storage';
import { StudyService } from '#app/features/study/study-service';
import { typedNumber } from '../frame/figures';
import { toolError } from '../frame/tool-error';

const KEY = 'ketavo_weekly_goal';

/** This week's study beside a goal that the device keeps. */
export class WeeklyGoal {
  private readonly study = inject(StudyService);
  private readonly today = loading({ ask: () => this.study.getTodayStats() });
  readonly busy = this.today.busy;
  readonly error = computed(() => toolError(this.today.failure(), 'آمار هفته باز نشد.'));
  readonly weekSeconds = computed(() => this.today.data()?.weekSeconds ?? 0);
  /** In minutes. */
  readonly goal = signal(600);
  /**
   * Capped at 1: 18000 seconds against 600 minutes is 18000 / 36000 = 0.5, so 50 percent.
   */
  readonly share = computed(() => Math.min(1, this.weekSeconds() / (this.goal() * 60)));
  readonly percent = computed(() => Math.round(this.share() * 100));
  readonly remaining = computed(() => Math.max(0, this.goal() - Math.round(this.weekSeconds() / 60)));

  readonly editing = signal(false);
  readonly input = signal('');

  open() {
    this.loadWeeklyGoal();
  }

  loadWeeklyGoal() {
    const kept = Number(storage.read(KEY));
    // Text that is no number becomes NaN, which fails this test, so the current goal stays.
    if (kept > 0) this.goal.set(kept);
    this.input.set(String(this.goal()));
    this.today.reload();
  }

  saveWeeklyGoal() {
    const goal = typedNumber(this.input());
    // Unusable input is dropped without a message, and editing still ends.
    if (goal > 0 && Number.isFinite(goal)) {
      this.goal.set(goal);
      storage.write(KEY, String(goal));
    }
    this.editing.set(false);
  }
}
