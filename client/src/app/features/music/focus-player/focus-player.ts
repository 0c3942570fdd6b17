/*
 * Shows the current track of FocusMusicPlayer and passes presses of the main button on to it.
 * Everything about the music is derived from the player's signals. The component's own state is
 * the displayed title, which lags behind the real one while it fades.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { FocusMusicPlayer } from '../focus-music-player';
import { trackTint } from '../focus-track';
import { LevelBars } from '../level-bars/level-bars';
import { PlayerIcon } from '../player-icon/player-icon';

const FADE_MS = 140;

/** The music beside the timer: a bar on phones, a card in its column on wide screens. */
@Component({
  selector: 'app-focus-player',
  imports: [LevelBars, PlayerIcon, Spinner],
  templateUrl: './focus-player.html',
  styleUrls: ['./focus-player.css', './full-screen-player.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.fs]': 'fs()', '[style.--tint]': 'tint()' },
})
export class FocusPlayer {
  /** On the full-screen dial. */
  readonly fs = input(false);
  protected readonly player = inject(FocusMusicPlayer);

  protected readonly tint = computed(() => trackTint(this.player.index()));
  /**
   * `playing` is already true while the sound is still loading, so buffering is excluded.
   */
  protected readonly moving = computed(() => this.player.playing() && !this.player.buffering());
  protected readonly mainLabel = computed(() =>
    this.player.view() === 'on' && this.player.playing() ? 'مکث موسیقی' : 'پخش موسیقی',
  );
  protected readonly failText = 'آهنگ پخش نشد. اینترنت را بررسی کنید و دوباره بزنید.';

  /** The title on display, which fades out before the next one takes its place. */
  protected readonly shown = signal('');
  protected readonly out = signal(false);
  private fading?: ReturnType<typeof setTimeout>;

  constructor() {
    effect(() => {
      const title = this.player.current()?.title ?? '';
      // changeTitle() reads `shown`, and untracked() keeps the effect from depending on it, so
      // that it runs for a new title only.
      untracked(() => this.changeTitle(title));
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.fading));
  }

  protected onMain() {
    if (this.player.view() === 'off') this.player.open();
    else this.player.toggle();
  }

  private changeTitle(title: string) {
    // Drops a change that is still waiting. When B and then C follow A within 140 ms, B never
    // appears.
    clearTimeout(this.fading);
    const show = () => {
      this.shown.set(title);
      this.out.set(false);
    };
    // If the title returns to the one still on display, show() cancels the fade at once. The first
    // title also appears without one.
    if (!this.shown() || this.shown() === title || prefersReducedMotion()) return show();
    this.out.set(true);
    this.fading = setTimeout(show, FADE_MS);
  }
}
