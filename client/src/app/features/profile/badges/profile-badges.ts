/*
 * Turns a list of achievements and a separate count into a card whose badges can be opened one by
 * one. The inputs decide the phase of the section, while the set of opened keys lives only in this
 * component.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import type { AchievementStatus } from '#app/shared/achievements/evaluate-achievements';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { type SectionPhase, SectionState } from '#app/shared/widgets/section-state/section-state';

/** All badges. Each tells, when it is opened, what it asks for and how far the student has come. */
@Component({
  selector: 'profile-badges',
  imports: [Fa, Icon, SectionState],
  templateUrl: './profile-badges.html',
  styleUrl: './profile-badges.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'card' },
})
export class ProfileBadges {
  readonly achievements = input<readonly AchievementStatus[]>([]);
  /** Null until they have been counted. */
  readonly earned = input<number | null>(null);
  readonly failed = input(false);
  readonly retry = output();

  private readonly open = signal<ReadonlySet<string>>(new Set());
  /**
   * A failure goes before a count that is there already. Only null means loading, so a student
   * with 0 earned badges gets 'ready'.
   */
  protected readonly phase = computed<SectionPhase>(() => {
    if (this.failed()) return 'error';
    return this.earned() === null ? 'loading' : 'ready';
  });

  protected isOpen(key: string): boolean {
    return this.open().has(key);
  }

  protected toggle(key: string) {
    // A copy, because a signal compares by identity: setting the same changed set again would
    // update nothing.
    const open = new Set(this.open());
    // `delete` returns false for a key that was not there, and that badge is then opened.
    if (!open.delete(key)) open.add(key);
    this.open.set(open);
  }

  protected percent({ progress }: AchievementStatus): number {
    return Math.round(progress * 100);
  }

  protected label({ name, earned }: AchievementStatus): string {
    return `${name}، ${earned ? 'کسب شده' : 'قفل است'}`;
  }
}
