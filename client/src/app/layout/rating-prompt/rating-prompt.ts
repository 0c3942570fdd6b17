/*
 * Lets the user pick one to five stars by touch or keyboard and add a text. The chosen rating
 * drives the hint and the choice between store and feedback, while sending, errors and the store
 * itself belong to the prompt service. Closing by key or swipe runs through `close`, which plays
 * the leaving animation and hands `later` to it as the callback.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { clamp } from '#contract/rules/clamp';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { ratingRules } from '#app/features/rating/rating-rules';
import { StoreRatingPromptService } from '#app/features/rating/store-rating-prompt-service';
import { storeNames } from '#app/features/store/store-page-service';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';

const LEAVE_MS = 220;
const SWIPE = 70; // px
const labels = ['خیلی بد', 'بد', 'معمولی', 'خوب', 'عالی'];
/** The stars run from right to left. */
const steps: Record<string, number> = { ArrowLeft: 1, ArrowDown: 1, ArrowRight: -1, ArrowUp: -1 };

/** Asks how good the app is, and leads on to the store or to the contact page. It exists while it is open. */
@Component({
  selector: 'app-rating-prompt',
  imports: [Backdrop, Icon, Modal, Overlay, UiButton],
  templateUrl: './rating-prompt.html',
  styleUrls: ['../prompt-card.css', './rating-prompt.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RatingPrompt {
  private readonly phone = inject(NativeBridgeService);
  protected readonly prompt = inject(StoreRatingPromptService);
  private readonly card = viewChild.required<ElementRef<HTMLElement>>('card');

  protected readonly labels = labels;
  protected readonly stars = [1, 2, 3, 4, 5];
  /** Where the sparks fly when all stars shine, in degrees. */
  protected readonly sparks = [0, 60, 120, 180, 240, 300];
  protected readonly maxLength = ratingRules.maxTextLength;
  /** 0 for none, as in `hover`. */
  protected readonly rating = signal(0);
  /**
   * Also set by `pick`, so that the preview doesn't lag behind a choice made by keyboard.
   */
  protected readonly hover = signal(0);
  protected readonly text = signal('');
  /**
   * Where the store isn't known, the label names the first store rather than nothing.
   */
  private readonly storeName = computed(() => storeNames[this.prompt.store() ?? 'cafebazaar']);
  protected readonly mainLabel = computed(() => `ثبت در ${this.storeName()}`);
  /**
   * Zero means no choice yet and mustn't count as a bad rating.
   */
  protected readonly wantsFeedback = computed(
    () => this.rating() > 0 && this.rating() <= ratingRules.feedbackUpToStars,
  );
  protected readonly hint = computed(() =>
    this.rating()
      ? `صفحه‌ی ${this.storeName()} باز می‌شود. لطفاً ستاره‌ها را آنجا هم بزنید.`
      : 'اول یک ستاره انتخاب کنید.',
  );
  /**
   * Never set back: the next opening brings a new instance.
   */
  private leaving = false;
  /**
   * The finger's height at the start, or null for a touch that may not close the card.
   */
  private swipeStart: number | null = null;

  protected pick(star: number) {
    this.rating.set(star);
    this.hover.set(star);
    void this.phone.tap();
  }

  /**
   * Steps from the current star and stops at both ends. With no rating it counts from 1, so
   * ArrowLeft first gives 2 and ArrowRight gives 1.
   */
  protected move(event: KeyboardEvent) {
    const step = steps[event.key];
    if (!step) return;
    // Placed after the check, so other keys such as Tab keep their effect while the arrows don't
    // scroll the card.
    event.preventDefault();
    const star = clamp((this.rating() || 1) + step, 1, 5);
    this.pick(star);
    const group = (event.currentTarget as HTMLElement).parentElement!;
    // Finds the star by its position, so the group's buttons must start with the stars, in rising
    // order.
    group.querySelectorAll('button')[star - 1]?.focus();
  }

  protected close() {
    // A second call during the animation would put the prompt off twice.
    if (this.prompt.sending() || this.leaving) return;
    this.leaving = true;
    playLeaveAnimation(this.card().nativeElement, () => this.prompt.later(), LEAVE_MS);
  }

  protected startSwipe({ target, touches }: TouchEvent) {
    // In a scrolled card a downward drag scrolls back up, and in the text field it belongs to the
    // text.
    const isFree = this.card().nativeElement.scrollTop <= 0 && !(target as Element).closest('textarea');
    this.swipeStart = isFree ? touches[0]!.clientY : null;
  }

  protected endSwipe({ changedTouches }: TouchEvent) {
    // Only downward counts: from 100 to 180 is 80 and closes, while exactly 70 or any upward move
    // doesn't.
    if (this.swipeStart !== null && changedTouches[0]!.clientY - this.swipeStart > SWIPE) this.close();
  }
}
