import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  input,
  output,
  viewChild,
} from '@angular/core';
import type { RoomSummary } from '#contract/rooms';
import { faNumber } from '#app/features/rooms/room-display';
import { mainContentOf } from '#app/shared/motion/scrolling';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SectionState } from '#app/shared/widgets/section-state/section-state';
import { RoomCard } from './room-card';

const SKELETONS = 4;
/** So many cards come in one after the other; the others are simply there. */
const ENTRANCE_CARDS = 6;
/** A shorter list needs nobody to say that it ends. */
const END_NOTE_MIN = 6;
/** How near the end may come before the next page is asked for. */
const AHEAD = '400px 0px';

/** The rooms as cards, and what stands there while they load, fail or are none. */
@Component({
  selector: 'room-grid',
  imports: [EmptyState, Icon, RoomCard, SectionState, UiButton],
  templateUrl: './room-grid.html',
  styleUrl: './room-grid.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomGrid {
  readonly rooms = input.required<readonly RoomSummary[]>();
  /** The first cards come in one after the other. */
  readonly animate = input(true);
  readonly loading = input(false);
  readonly loadingMore = input(false);
  readonly hasMore = input(false);
  readonly error = input<string | null>(null);
  readonly busyRoomId = input<string | null>(null);
  readonly doneRoomId = input<string | null>(null);
  readonly emptyTitle = input('اتاقی پیدا نشد.');
  readonly emptyHint = input('فیلترها را تغییر دهید یا خودتان یک اتاق بسازید.');
  readonly loadMore = output();
  readonly retry = output();
  readonly primary = output<RoomSummary>();

  protected readonly skeletons = Array.from({ length: SKELETONS }, (_, index) => index);
  protected readonly label = computed(() => `فهرست اتاق‌ها، ${faNumber(this.rooms().length)} اتاق`);
  protected readonly showsEnd = computed(() => this.rooms().length >= END_NOTE_MIN);
  private readonly moreArea = viewChild<ElementRef<HTMLElement>>('more');

  constructor() {
    effect(onCleanup => {
      const area = this.moreArea()?.nativeElement;
      if (!area || typeof IntersectionObserver === 'undefined') return;
      const observer = new IntersectionObserver(
        entries => entries.at(-1)!.isIntersecting && this.comeNear(),
        { root: mainContentOf(area), rootMargin: AHEAD },
      );
      observer.observe(area);
      onCleanup(() => observer.disconnect());
    });
  }

  protected entranceOf(position: number): number {
    return this.animate() && position < ENTRANCE_CARDS ? position : -1;
  }

  private comeNear() {
    if (this.hasMore() && !this.loadingMore() && !this.loading() && !this.error()) this.loadMore.emit();
  }
}
