/*
 * Shows the room's thread in a panel, with a short rail of presets and a sheet that offers them by
 * category. Data comes in from the injected store and the inputs and turns into rows, names and
 * labels through computed signals; a chosen preset leaves through an output, so sending is up to
 * the parent. Effects keep the read mark current, scroll to the newest row and measure the rail
 * after rendering. `openPanel` has to record the existing keys before it opens, because `isFresh`
 * compares rows with them.
 */
import {
  afterNextRender,
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import type { MessagePreset } from '#contract/room-chat';
import type { RoomMember } from '#contract/rooms';
import { QuickMessagesState } from '#app/features/rooms/detail/quick-messages-state';
import { displayNameOrDefault, faNumber, themeColor } from '#app/features/rooms/room-display';
import { Modal } from '#app/shared/modals/modal';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { prefersReducedMotion } from '#app/shared/motion/reduced-motion';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { RoomIllustration } from '../illustration/room-illustration';
import { type ChatRow, chatRows } from './chat-rows';

const ON_RAIL = 6;
const RAIL_SLACK = 6; // px

/** The room's chat, behind a floating button. Only ready-made messages can be sent. */
@Component({
  selector: 'quick-messages',
  imports: [Icon, Modal, RoomIllustration, Tabs],
  templateUrl: './quick-messages.html',
  styleUrls: ['./quick-messages.css', './messages.css', './presets.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class QuickMessages {
  protected readonly store = inject(QuickMessagesState);
  private readonly injector = inject(Injector);

  /** They give the senders their names. */
  readonly members = input<RoomMember[]>([]);
  readonly canSend = input(false);
  readonly meId = input('');
  readonly picked = output<MessagePreset>();
  /** The local id of a message that could not be sent. */
  readonly retry = output<string>();

  protected readonly open = signal(false);
  protected readonly sheetOpen = signal(false);
  protected readonly moreOnEnd = signal(false);

  private readonly chatButton = viewChild<ElementRef<HTMLElement>>('chatButton');
  private readonly panel = viewChild<ElementRef<HTMLElement>>('panel');
  private readonly sheet = viewChild<ElementRef<HTMLElement>>('sheet');
  private readonly thread = viewChild<ElementRef<HTMLElement>>('thread');
  private readonly rail = viewChild<ElementRef<HTMLElement>>('rail');

  protected readonly railPresets = computed(() => this.store.activePresets().slice(0, ON_RAIL));
  protected readonly categoryNames = computed(() =>
    this.store.categories().map(({ id }) => this.store.categoryLabel(id)),
  );
  /**
   * Without an active category `findIndex` gives -1, which `Math.max` turns into the first tab.
   */
  protected readonly chosenCategory = computed(() =>
    Math.max(
      0,
      this.store.categories().findIndex(({ id }) => id === this.store.activeCategory()),
    ),
  );

  private readonly names = computed(
    () => new Map(this.members().map(({ userId, fullName }) => [userId, displayNameOrDefault(fullName)])),
  );
  protected readonly rows = computed(() =>
    chatRows(this.store.confirmed(), this.store.pending(), this.names(), this.meId()),
  );
  protected readonly nameColor = themeColor;

  /** The last message that counts as read; null until the first ones are here. */
  private readonly seen = signal<number | null>(null);
  /**
   * Counts confirmed messages past the read mark; pending ones play no part. With the mark at 10
   * and sequences 9 to 12 here, 11 and 12 make 2.
   */
  protected readonly unread = computed(() => {
    const seen = this.seen();
    if (this.open() || seen === null) return 0;
    return this.store.confirmed().filter(({ sequence }) => sequence > seen).length;
  });
  protected readonly unreadLabel = computed(() => (this.unread() > 9 ? '۹+' : faNumber(this.unread())));
  protected readonly fabLabel = computed(() =>
    this.unread() ? `گفتگوی اتاق، ${faNumber(this.unread())} پیام خوانده‌نشده` : 'گفتگوی اتاق',
  );
  protected readonly note = computed(() =>
    this.store.onCooldown()
      ? `برای جلوگیری از پیام پشت‌سرهم، ${faNumber(this.store.cooldownLeft())} ثانیه صبر کنید.`
      : this.store.copy.restricted,
  );

  /** What was there when the panel opened comes in without an animation of its own. */
  private known = new Set<string>();

  constructor() {
    effect(() => {
      const { store } = this;
      const [last, isOpen] = [store.confirmed().at(-1)?.sequence ?? 0, this.open()];
      // Until the history has data the mark stays null, so old messages don't show up as unread.
      // After that it follows the last message while the panel is open and stands still while it
      // is closed.
      if (!store.history.data()) return;
      this.seen.update(seen => (seen === null || isOpen ? last : seen));
    });
    afterRenderEffect(() => {
      // Read only to run this again when the rows change; `showLatest` doesn't touch them.
      this.rows();
      this.showLatest();
    });
    afterRenderEffect(() => {
      this.railPresets();
      this.measureRail();
    });
    // They have no size before the dialog stands open.
    effect(onCleanup => {
      // `viewChild` results are signals, so this runs again when the thread or the rail enters or
      // leaves the view, and the cleanup drops the old observer first.
      const parts = [this.thread(), this.rail()].flatMap(part => part?.nativeElement ?? []);
      if (!parts.length || typeof ResizeObserver === 'undefined') return;
      const observer = new ResizeObserver(() => {
        // A change of size is no new message, so the thread jumps to its end without gliding.
        this.showLatest('instant');
        this.measureRail();
      });
      for (const part of parts) observer.observe(part);
      onCleanup(() => observer.disconnect());
    });
  }

  protected openPanel() {
    if (this.open()) return;
    this.known = new Set(this.rows().map(({ key }) => key));
    this.open.set(true);
  }

  protected close() {
    playLeaveAnimation(this.panel()?.nativeElement, () => {
      this.sheetOpen.set(false);
      this.open.set(false);
      // Focus has to wait for the render that follows the closing. The injector is passed because
      // this callback runs outside an injection context.
      afterNextRender(() => this.chatButton()?.nativeElement.focus(), { injector: this.injector });
    });
  }

  protected closeSheet() {
    playLeaveAnimation(this.sheet()?.nativeElement, () => this.sheetOpen.set(false));
  }

  protected chooseInSheet(preset: MessagePreset) {
    if (this.store.onCooldown()) return; // it would not be sent
    this.picked.emit(preset);
    this.closeSheet();
  }

  protected selectCategory(index: number) {
    const category = this.store.categories()[index];
    if (category) this.store.selectCategory(category.id);
  }

  /** The student's own message has appeared before, while it was being sent. */
  protected isFresh(row: ChatRow): boolean {
    // One's own message is fresh while pending and no longer once confirmed, so it doesn't come in
    // twice. Those of others are fresh unless they were there at the opening.
    return row.kind === 'msg' && !this.known.has(row.key) && (!!row.pending || !row.mine);
  }

  private showLatest(behavior: ScrollBehavior = prefersReducedMotion() ? 'instant' : 'smooth') {
    const thread = this.thread()?.nativeElement;
    thread?.scrollTo?.({ top: thread.scrollHeight, behavior });
  }

  protected measureRail() {
    const rail = this.rail()?.nativeElement;
    // `scrollLeft` runs negative in a right-to-left box, hence the absolute value. With 500 of
    // content, 300 visible and a scroll of -150, 50 stay hidden and there is more; at -196 the 4
    // left are within the slack and count as the end.
    const hidden = rail ? rail.scrollWidth - rail.clientWidth - Math.abs(rail.scrollLeft) : 0;
    this.moreOnEnd.set(hidden > RAIL_SLACK);
  }

  protected onRailKey(event: KeyboardEvent) {
    // The row reads from right to left, so the left arrow goes forward.
    const step = { ArrowLeft: 1, ArrowRight: -1 }[event.key];
    const buttons = Array.from(this.rail()?.nativeElement.querySelectorAll('button') ?? []);
    const index = buttons.findIndex(button => button === document.activeElement);
    if (!step || index < 0) return;
    event.preventDefault();
    // Both ends wrap: from the last of 6 buttons, 6 % 6 gives the first, and from the first, -1
    // makes `at` take the last.
    buttons.at((index + step) % buttons.length)?.focus();
  }
}
