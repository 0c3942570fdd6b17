import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { SeasonalThemeService } from '#app/core/season/seasonal-theme-service';
import { playLottie } from './play-lottie';

const half = (size: number | null | undefined) => (size ? Math.round(size / 2) : undefined);

/** The server's picture for one of the places that dress up, and nothing where there is none. */
@Component({
  selector: 'app-theme-asset',
  templateUrl: './theme-asset.html',
  styleUrl: './theme-asset.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    'aria-hidden': 'true',
    '[attr.data-format]': 'asset()?.format',
    '[attr.data-arrived]': "hasArrived() ? '' : null",
    '[attr.data-fill]': "fill() ? '' : null",
    '[style.width]': 'cssSize(shownWidth())',
    '[style.height]': 'cssSize(shownHeight())',
    '[style.--asset-fit]': 'fit()',
  },
})
export class ThemeAsset {
  private readonly seasons = inject(SeasonalThemeService);

  readonly key = input.required<string>();
  /** In px; without it half of what was drawn. */
  readonly width = input<number>();
  readonly height = input<number>();
  readonly loop = input(true);
  /** Takes the size of what it stands in. */
  readonly fill = input(false);
  readonly fit = input<'contain' | 'cover'>('contain');

  protected readonly asset = computed(() => this.seasons.asset(this.key()));
  protected readonly shownWidth = computed(() => this.width() ?? half(this.asset()?.width));
  protected readonly shownHeight = computed(() => this.height() ?? half(this.asset()?.height));
  /** The same after each answer of the server that changes nothing. */
  private readonly url = computed(() => this.asset()?.url);
  /** The picture, as a moving drawing tells by itself. */
  protected readonly hasArrived = linkedSignal({ source: this.url, computation: () => false });
  /** A hidden picture would never load what takes its place. */
  protected readonly isStill = linkedSignal({ source: this.url, computation: () => false });

  private readonly stage = viewChild<ElementRef<HTMLElement>>('stage');

  constructor() {
    effect(onCleanup => {
      const stage = this.stage()?.nativeElement;
      const url = this.url();
      const moves = this.seasons.motionAllowed();
      if (stage && url) onCleanup(playLottie(stage, url, { moves, loop: this.loop() }));
    });
  }

  protected cssSize(size: number | undefined): string | null {
    if (this.fill()) return '100%';
    return size === undefined ? null : `${size}px`;
  }

  /** A moving picture shows its first frame only, where nothing should move. */
  protected onLoad(image: HTMLImageElement, still: HTMLCanvasElement) {
    this.hasArrived.set(true);
    this.isStill.set(this.asset()?.format === 'gif' && !this.seasons.motionAllowed());
    if (!this.isStill()) return;
    still.width = image.naturalWidth || 1;
    still.height = image.naturalHeight || 1;
    still.getContext('2d')?.drawImage(image, 0, 0);
  }
}
