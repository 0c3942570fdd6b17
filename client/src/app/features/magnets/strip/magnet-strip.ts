/*
 * Shows the announcements of the shared service as a row and opens the viewer at the chosen one.
 * Pictures that have come or failed are remembered by id in two sets, from which pictureOf decides
 * whether an announcement still has a picture to try.
 */
import { ChangeDetectionStrategy, Component, inject, inputBinding, signal } from '@angular/core';
import type { Magnet } from '#contract/content';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { magnetGradient } from '../magnet-gradient';
import { MagnetService } from '../magnet-service';

/** So many can stand on the first screen of a phone. */
const EAGER_COUNT = 4;

/** The announcements in a row. A tap opens them like stories. */
@Component({
  selector: 'app-magnet-strip',
  imports: [Icon, LazyPart],
  templateUrl: './magnet-strip.html',
  styleUrl: './magnet-strip.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MagnetStrip {
  private readonly service = inject(MagnetService);
  protected readonly magnets = this.service.magnets;
  protected readonly loaded = this.service.loaded;
  protected readonly eagerCount = EAGER_COUNT;
  protected readonly gradientOf = magnetGradient;
  /**
   * Null while no story is open; the viewer's close callback sets it back.
   */
  protected readonly openIndex = signal<number | null>(null);
  /** Whose pictures have come, and whose will not. */
  protected readonly shown = signal<ReadonlySet<string>>(new Set());
  private readonly lost = signal<ReadonlySet<string>>(new Set());
  protected readonly viewer = lazySheet(
    () => import('../viewer/magnet-viewer'),
    module => module.MagnetViewer,
    () => this.openIndex.set(null),
    inputBinding('magnets', this.magnets),
    inputBinding('startIndex', () => this.openIndex() ?? 0),
  );

  protected pictureOf({ id, thumbnailUrl, kind, mediaUrl }: Magnet) {
    // A failed picture is given up for good, whichever of the two addresses it came from.
    if (this.lost().has(id)) return null;
    // An empty thumbnail counts as none. An image then falls back to its full picture, other kinds
    // to null.
    return thumbnailUrl || (kind === 'image' ? mediaUrl : null);
  }

  protected initialOf({ title }: Magnet) {
    // Split by code points, so an emoji at the start is not cut in half. A blank title gives
    // undefined.
    return Array.from(title.trim())[0];
  }

  protected finish({ id }: Magnet) {
    // A new set each time: a signal given the same set again would tell nobody.
    this.shown.update(shown => new Set(shown).add(id));
  }

  protected lose({ id }: Magnet) {
    this.lost.update(lost => new Set(lost).add(id));
  }
}
