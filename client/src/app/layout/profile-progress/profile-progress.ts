/*
 * Shows the signed-in user's avatar or initial, name and level as a link-like summary. Two sources
 * feed it, the session's user and the progress service, and the rest is computed from these
 * signals, so it follows either when it changes. Both may still be empty, and each value has a
 * fallback for that time.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { toPersianDigits } from '#contract/rules/digits';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { Fa } from '#app/shared/persian/fa';
import { firstLetter } from '#app/shared/persian/first-letter';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';
import { Xp } from '#app/shared/widgets/xp/xp';

@Component({
  selector: 'app-profile-progress',
  imports: [Fa, Icon, Ring, RouterLink, Xp],
  templateUrl: './profile-progress.html',
  styleUrl: './profile-progress.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfileProgress {
  private readonly user = inject(AuthSessionService).user;
  private readonly progressService = inject(GamificationProgressService);
  protected readonly progress = this.progressService.progress;

  protected readonly avatarUrl = computed(() => this.user()?.avatarUrl);
  protected readonly initial = computed(() => firstLetter(this.user()?.firstName));
  /**
   * `||` rather than `??`, so a name of nothing but spaces also falls through to the next choice.
   */
  protected readonly displayName = computed(
    () => this.user()?.firstName?.trim() || this.user()?.fullName?.trim() || 'کتاوویی',
  );
  protected readonly levelShare = computed(() => this.progress()?.levelProgress ?? 0);
  protected readonly label = computed(() => {
    const progress = this.progress();
    // Without progress this stays empty and the label ends after the name.
    const figures = progress && ` — سطح ${progress.level}، ${progress.totalXp} امتیاز`;
    return `پروفایل ${this.displayName()}${toPersianDigits(figures ?? '')}`;
  });

  constructor() {
    // The emitted value is ignored here; the view reads `progress`.
    this.progressService.load().subscribe();
  }
}
