/*
 * Presents the coach on the home page, with a countdown to its launch and a preview sheet that is
 * loaded apart. Whether the coach is live comes from TavikApiService, while the countdown comes
 * from the device's clock, so the two are separate signals. One interval keeps the countdown fresh
 * until it runs out or the component goes.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  inject,
  inputBinding,
  signal,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { TavikApiService } from '#app/features/tavik/tavik-api-service';
import { SeasonFx } from '#app/shared/season/season-fx';
import { SeasonScope } from '#app/shared/season/season-scope';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { SeasonAccessory } from '../season-accessory/season-accessory';
import { launchCountdown } from './launch-countdown';

/**
 * The countdown shown can be up to about half a minute behind.
 */
const TICK_MS = 30_000;

/** Leads to the coach, or tells what it will be until it opens. */
@Component({
  selector: 'app-ai-coach-teaser',
  imports: [Icon, LazyPart, NgTemplateOutlet, RouterLink, SeasonAccessory, SeasonFx, SeasonScope],
  templateUrl: './ai-coach-teaser.html',
  styleUrl: './ai-coach-teaser.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AiCoachTeaser {
  private readonly api = inject(TavikApiService);
  protected readonly live = this.api.live;
  protected readonly awaitsStatus = this.api.awaitsStatus;
  protected readonly modalOpen = signal(false);
  /**
   * The dynamic import keeps the preview out of this component's own bundle. Its when input is
   * bound to a function, so it follows the countdown, with a fixed text once that is null.
   */
  protected readonly preview = lazySheet(
    () => import('./coach-preview'),
    module => module.CoachPreview,
    () => this.modalOpen.set(false),
    inputBinding('when', () => this.countdown()?.short ?? 'به‌زودی'),
  );
  /** Null once the moment has come. */
  protected readonly countdown = signal(launchCountdown(Date.now()));
  /**
   * A full sentence for screen readers, using the long form of the countdown.
   */
  protected readonly srWhen = computed(() => {
    const countdown = this.countdown();
    return countdown ? `${countdown.full} تا فعال‌سازی` : 'به‌زودی فعال می‌شود';
  });

  constructor() {
    this.api.ensureStatus();
    const timer = setInterval(() => {
      this.countdown.set(launchCountdown(Date.now()));
      // Null ends the ticking. If it was null from the start, the first tick stops the timer.
      if (!this.countdown()) clearInterval(timer);
    }, TICK_MS);
    // Without this the interval would go on after the page is left; clearing it twice does no
    // harm.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
