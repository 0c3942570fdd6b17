/*
 * Decides when the particles on a canvas may run and with what scene. Signals for motion, calm,
 * page and screen come together in one condition. One effect loads the server's picture, and
 * another starts the animation and stops it when anything it read has changed. The picture's
 * arrival is such a change, so the particles begin anew with it.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import type { SeasonName } from '#contract/season';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { placementSlots, type SeasonPlacement } from '../placements';
import { runParticles } from './run-particles';

/** The canvas of what falls and glows. Nothing runs while nobody can see it. */
@Component({
  selector: 'canvas[appSeasonParticles]',
  template: '',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class SeasonParticles {
  private readonly seasons = inject(SeasonalThemeService);
  private readonly canvas = inject<ElementRef<HTMLCanvasElement>>(ElementRef).nativeElement;

  readonly season = input.required<SeasonName>();
  readonly placement = input.required<SeasonPlacement>();
  readonly calm = input(false);

  private readonly isPageVisible = signal(!document.hidden);
  /**
   * Taken as true until the observer first reports.
   */
  private readonly isOnScreen = signal(true);
  private readonly runs = computed(
    () => this.seasons.motionAllowed() && !this.calm() && this.isPageVisible() && this.isOnScreen(),
  );
  /** The server's flake, leaf or petal, once it has come. */
  private readonly sprite = signal<HTMLImageElement | null>(null);

  constructor() {
    this.followVisibility();
    effect(onCleanup => {
      // Clears the picture of the season before, so it isn't drawn while the new one loads or when
      // there is none.
      this.sprite.set(null);
      const asset = this.seasons.asset(placementSlots[this.placement()].particle);
      // A lottie file is an animation, not an image the canvas could draw.
      if (!asset || asset.format === 'lottie') return;
      const image = new Image();
      image.decoding = 'async';
      image.onload = () => this.sprite.set(image);
      image.src = asset.url;
      // A picture that comes late must not replace the one asked for after it.
      onCleanup(() => (image.onload = null));
    });
    effect(onCleanup => {
      // Returning here leaves the scene's signals unread, so their changes start nothing while it
      // is paused.
      if (!this.runs()) return;
      const scene = {
        season: this.season(),
        placement: this.placement(),
        dark: this.seasons.dark(),
        sprite: this.sprite(),
      };
      // The returned function cancels the frame and the size observer; without it the old loop
      // would go on drawing on the same canvas.
      onCleanup(runParticles(this.canvas, scene));
    });
  }

  private followVisibility() {
    const follow = () => this.isPageVisible.set(!document.hidden);
    document.addEventListener('visibilitychange', follow);
    // Several changes may arrive together, and only the last tells how things stand now.
    const observer = new IntersectionObserver(entries => this.isOnScreen.set(entries.at(-1)!.isIntersecting));
    observer.observe(this.canvas);
    // The document outlives the component, so its listener has to be taken off. This method must
    // be called from the constructor, because inject works only while the component is being made.
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('visibilitychange', follow);
      observer.disconnect();
    });
  }
}
