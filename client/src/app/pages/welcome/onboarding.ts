/*
 * Leads through the slides and out to registration or sign-in. The index is the one record of the
 * position: isLast and the slide number on the host follow from it, and it changes only in goTo().
 * Both ways out meet in finish().
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { OnboardingFlagService } from '#app/core/session/onboarding-flag-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { CoachFigure } from '#app/shared/widgets/coach-figure/coach-figure';
import { Icon } from '#app/shared/widgets/icon/icon';
import { MonthCard } from './art/month-card';
import { StudyRing } from './art/study-ring';
import { XpCard } from './art/xp-card';
import { slides } from './slides';

/** What the app is good for, told once to everybody who is new on this device. */
@Component({
  selector: 'app-onboarding',
  imports: [CoachFigure, Icon, MonthCard, StudyRing, UiButton, XpCard],
  templateUrl: './onboarding.html',
  styleUrl: './onboarding.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[attr.data-slide]': 'index() + 1', '[class.reverse]': 'reverse()' },
})
export class Onboarding {
  private readonly flag = inject(OnboardingFlagService);
  private readonly router = inject(Router);

  protected readonly slides = slides;
  protected readonly index = signal(0);
  protected readonly isLast = computed(() => this.index() === slides.length - 1);
  /** The last move went back: the new slide comes in from the other side. */
  protected readonly reverse = signal(false);

  protected next() {
    // With four slides, index 3 is the last; from there the same button goes to registration and
    // counts as completed.
    if (this.isLast()) this.finish('/auth/register', true);
    else this.goTo(this.index() + 1);
  }

  protected goTo(index: number) {
    // Otherwise choosing the current slide would set reverse to false without any move.
    if (index === this.index()) return;
    // Has to come before the index is set; afterwards the two would be equal and reverse would
    // always be false.
    this.reverse.set(index < this.index());
    this.index.set(index);
  }

  protected signIn() {
    this.finish('/auth/login', false);
  }

  private finish(url: string, completed: boolean) {
    // Recorded before navigating, so it doesn't depend on how that turns out. Leaving for sign-in
    // passes false, even from the last slide.
    this.flag.markSeen(completed);
    void this.router.navigateByUrl(url);
  }
}
