/*
 * Plays the announcements as stories: one index chooses the current story, its picture, background
 * and text are computed from that, and a timer moves the index on. An effect passes a changed
 * index to show(), which marks the story as seen, restarts the timer and fetches the pictures
 * beside it. Presses and keyboard focus hold the timer back, while taps and swipes move the index
 * or leave. Leaving happens in two steps: closing is set at once, and closed is emitted after a
 * delay.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import type { Magnet } from '#contract/content';
import { clamp } from '#contract/rules/clamp';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { Icon } from '#app/shared/widgets/icon/icon';
import { cleanMagnetHtml } from '../clean-magnet-html';
import { magnetGradient } from '../magnet-gradient';
import { MagnetService } from '../magnet-service';

/**
 * How far a finger must move up or down before it counts as a swipe.
 */
const SWIPE = 60; // px
const LEAVE_MS = 220;
/** Whoever presses longer wants to read on, not to go on. */
const TAP_MS = 300;

/** Shows the announcements one after another, each for a while. */
@Component({
  selector: 'app-magnet-viewer',
  imports: [Icon, Modal, Overlay],
  templateUrl: './magnet-viewer.html',
  styleUrl: './magnet-viewer.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MagnetViewer {
  readonly magnets = input.required<Magnet[]>();
  readonly startIndex = input.required<number>();
  readonly closed = output();
  protected readonly storyMs = 7000;
  private readonly service = inject(MagnetService);
  private readonly sanitizer = inject(DomSanitizer);

  /**
   * Starts at startIndex and can be moved from there. The list is read untracked, as marking a
   * story as seen changes the list and would otherwise throw the viewer back to its start.
   */
  protected readonly index = linkedSignal(() =>
    clamp(this.startIndex(), 0, untracked(this.magnets).length - 1),
  );
  protected readonly current = computed(() => this.magnets()[this.index()]);
  /**
   * Falls back to false when the index changes, so one broken picture does not hide the next.
   */
  protected readonly isPictureLost = linkedSignal({ source: this.index, computation: () => false });
  protected readonly picture = computed(() => {
    const magnet = this.current();
    return magnet?.kind === 'image' && !this.isPictureLost() ? magnet.mediaUrl : null;
  });
  /**
   * A gradient for text, and in place of a picture that failed; null otherwise.
   */
  protected readonly background = computed(() => {
    const magnet = this.current();
    return magnet?.kind === 'text' || this.isPictureLost()
      ? magnetGradient(magnet?.gradientKey ?? null)
      : null;
  });
  /** Nothing but what the cleaning leaves; the framework's own would take the alignment, too. */
  protected readonly body = computed(() =>
    this.sanitizer.bypassSecurityTrustHtml(cleanMagnetHtml(this.current()?.bodyText ?? null)),
  );
  protected readonly paused = signal(false);
  /** Whoever reads and presses by keyboard needs a time of their own. */
  protected readonly waits = signal(false);
  protected readonly direction = signal<1 | -1>(1);
  protected readonly closing = signal(false);
  private readonly text = viewChild<ElementRef<HTMLElement>>('text');
  /** Taller than the stage, so that a finger scrolls it in place of leaving the story. */
  protected readonly isLong = signal(false);

  private story?: ReturnType<typeof setTimeout>;
  private leaving?: ReturnType<typeof setTimeout>;
  private pressedAt: { x: number; y: number; time: number } | null = null;
  /** The last press was a swipe or a hold, though it ends with a click. */
  private wasNoTap = false;
  /**
   * Addresses already requested by this viewer, so going back and forth does not request them
   * again.
   */
  private readonly fetched = new Set<string>();

  constructor() {
    effect(() => {
      const index = this.index();
      untracked(() => this.show(index)); // a seen mark changes the list, not the story
    });
    // Measured after rendering, when the new text has its height. Reading the index makes it
    // measure again for the next story, even if the element stays the same.
    afterRenderEffect(() => {
      this.index();
      const text = this.text()?.nativeElement;
      this.isLong.set(!!text && text.scrollHeight > text.clientHeight);
    });
    // Without this a timer could still move the index or emit closed after the viewer is gone.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.story);
      clearTimeout(this.leaving);
    });
  }

  protected tap(side: 'prev' | 'next', { detail: presses }: MouseEvent) {
    // A click from the keyboard has a detail of 0, so it counts even if the last press was a
    // swipe.
    const isTap = !presses || !this.wasNoTap; // the keyboard presses nothing
    if (isTap && !this.closing()) this[side]();
  }

  protected next() {
    // After the last story the viewer leaves; an empty list leads here too.
    if (this.index() >= this.magnets().length - 1) return this.dismiss();
    this.direction.set(1);
    this.index.update(index => index + 1);
  }

  protected prev() {
    // Before the first there is nothing, so its time just begins again.
    if (this.index() === 0) return this.restart();
    this.direction.set(-1);
    this.index.update(index => index - 1);
  }

  protected dismiss() {
    if (this.closing()) return;
    // Set before the wait, so that restart() starts no new timer and a second call ends above.
    this.closing.set(true);
    clearTimeout(this.story);
    this.leaving = setTimeout(() => this.closed.emit(), LEAVE_MS);
  }

  protected press({ clientX: x, clientY: y, timeStamp: time }: PointerEvent) {
    this.pressedAt = { x, y, time };
    this.paused.set(true);
    clearTimeout(this.story);
  }

  protected release({ clientX, clientY, timeStamp }: PointerEvent) {
    const start = this.pressedAt;
    this.pressedAt = null;
    this.paused.set(false);
    const down = start ? clientY - start.y : 0;
    const aside = start ? Math.abs(clientX - start.x) : 0;
    // Mostly up or down, and far enough: 80 down and 30 aside is a swipe, 80 down and 90 aside is
    // not.
    const isSwipe = Math.abs(down) > SWIPE && Math.abs(down) > aside;
    // Kept for tap(), as the click follows the release.
    this.wasNoTap = isSwipe || (!!start && timeStamp - start.time > TAP_MS);
    // Works only after paused is false again, since restart() starts nothing while paused.
    if (!isSwipe) return this.restart();
    // Down leaves, up goes on. No restart is needed here: the new index brings one through show().
    if (down > 0) this.dismiss();
    else this.next();
  }

  protected cancelPress() {
    this.pressedAt = null;
    this.paused.set(false);
    this.restart();
  }

  protected follow({ target }: Event) {
    this.waits.set((target as Element).matches(':focus-visible'));
    this.restart();
  }

  private show(index: number) {
    const magnet = this.magnets()[index];
    if (!magnet) return;
    this.service.markSeen(magnet.id);
    this.restart();
    // One past either end gives undefined, which is skipped below.
    for (const neighbour of [this.magnets()[index + 1], this.magnets()[index - 1]]) {
      const url = neighbour?.kind === 'image' && neighbour.mediaUrl;
      if (!url || this.fetched.has(url)) continue;
      this.fetched.add(url);
      Object.assign(new Image(), { decoding: 'async', src: url });
    }
  }

  private restart() {
    // The old timer goes first, so that two never run side by side and skip a story.
    clearTimeout(this.story);
    const stays = this.closing() || this.waits() || this.paused();
    if (!stays) this.story = setTimeout(() => this.next(), this.storyMs);
  }
}
