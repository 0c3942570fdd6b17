/*
 * Derives everything a room card shows from the room it is given, so a patched room updates
 * labels, colours and button together. It changes nothing itself: a tap on the button is left to
 * the parent, which reports progress back through busy and done. The host bindings pass the tint
 * and the entrance position on to the stylesheet.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { RoomSummary } from '#contract/rooms';
import {
  isRoomFull,
  onlineNowLabel,
  relativeAgo,
  roomAccent,
  roomCapacityLabel,
  roomFillPercent,
  roomIcon,
  roomVisibilityBadge,
} from '#app/features/rooms/room-display';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';

/** One room of the list. The whole card leads to its page; the button joins it or goes in. */
@Component({
  selector: 'room-card',
  imports: [Icon, RouterLink, UiButton],
  templateUrl: './room-card.html',
  styleUrl: './room-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    class: 'card',
    '[class.rise]': 'index() >= 0',
    '[class.full]': 'full()',
    '[style.--i]': 'index()',
    '[style.--tint]': 'accent()',
    '[attr.data-scroll-key]': "'r:' + room().id",
  },
})
export class RoomCard {
  readonly room = input.required<RoomSummary>();
  readonly busy = input(false);
  /** Just joined. */
  readonly done = input(false);
  /** The place in the row of cards that come in one after the other; -1 for those that are simply there. */
  readonly index = input(-1);
  readonly primary = output<RoomSummary>();

  protected readonly accent = computed(() => roomAccent(this.room()));
  protected readonly icon = computed(() => roomIcon(this.room()));
  protected readonly pct = computed(() => roomFillPercent(this.room()));
  protected readonly full = computed(() => isRoomFull(this.room()));
  protected readonly capacity = computed(() => roomCapacityLabel(this.room()));
  protected readonly online = computed(() => onlineNowLabel(this.room().onlineCount));
  protected readonly lastActive = computed(() => relativeAgo(this.room().lastActiveAt));
  /**
   * Being full stops newcomers only; a member is past joining and can still go in, which is why
   * isBlocked below tests isMine as well.
   */
  protected readonly canJoin = computed(() => !this.room().isMine && !this.full());
  protected readonly isBlocked = computed(
    () => this.busy() || this.done() || (this.full() && !this.room().isMine),
  );

  protected readonly badge = computed(() => {
    // A public room is the plain case and gets no badge, so the template and linkLabel have to
    // expect null.
    const badge = roomVisibilityBadge(this.room().visibility, this.room().isPublic);
    return badge.tone === 'public' ? null : badge;
  });

  protected readonly subline = computed(() => {
    const { displayDescription, tags } = this.room();
    const firstTags = tags.slice(0, 2).map(tag => `#${tag}`);
    // An empty description falls back to the first two tags, so tags a, b and c give "#a" and
    // "#b"; with no tags either, the line is empty.
    return displayDescription || firstTags.join('\u00A0 ');
  });

  protected readonly ctaLabel = computed(() => {
    const { isMine } = this.room();
    // Busy comes first, as the room may still count as not joined while the request runs.
    if (this.busy()) return isMine ? 'در حال ورود…' : 'در حال عضویت…';
    if (isMine) return 'ورود';
    return this.full() ? 'پر است' : 'عضو شوید';
  });

  protected readonly linkLabel = computed(() => {
    const { displayTitle, voiceEnabled } = this.room();
    // This is false when voice is off, and the filter below drops it along with a missing badge,
    // so no stray separators are read out.
    const voice = voiceEnabled && 'گفتگوی صوتی';
    return [displayTitle, this.badge()?.label, this.capacity(), this.online(), voice]
      .filter(Boolean)
      .join('، ');
  });
}
