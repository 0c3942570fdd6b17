import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { InstallService } from '#app/core/install/install-service';
import { InstallPromptScheduler } from '#app/features/install/install-prompt-scheduler';
import { ModalCounter } from '#app/shared/modals/modal-counter';
import { playLeaveAnimation } from '#app/shared/motion/leave-animation';
import { UiButton } from '#app/shared/widgets/button/button';

const TAP_SLACK = 8; // px
const FAR_ENOUGH = 56;

/** Offers to install the web app, above the dock. It can be dragged away. */
@Component({
  selector: 'app-install-card',
  imports: [UiButton],
  templateUrl: './install-card.html',
  styleUrl: './install-card.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(document:keydown.escape)': 'escape($event)' },
})
export class InstallCard {
  private readonly install = inject(InstallService);
  private readonly modals = inject(ModalCounter);
  protected readonly installPrompt = inject(InstallPromptScheduler);
  private readonly card = viewChild.required<ElementRef<HTMLElement>>('card');
  private readonly first = viewChild.required<unknown, ElementRef<HTMLElement>>('first', {
    read: ElementRef,
  });

  protected readonly ios = computed(() => this.install.env() === 'ios-safari');
  protected readonly description = computed(() => {
    const place = this.install.platform() === 'desktop' ? 'دسکتاپ' : 'صفحه گوشی';
    return `با یک لمس از ${place} باز می‌شود؛ سریع‌تر و تمام‌صفحه.`;
  });
  protected readonly dragY = signal(0);
  protected readonly dragging = signal(false);
  private start = 0;

  constructor() {
    const before = document.activeElement as HTMLElement | null;
    afterNextRender(() => this.first().nativeElement.focus({ preventScroll: true }));
    inject(DestroyRef).onDestroy(() => before?.isConnected && before.focus({ preventScroll: true }));
  }

  protected dismiss() {
    playLeaveAnimation(
      this.card().nativeElement,
      () => this.installPrompt.open() && this.installPrompt.dismiss(),
    );
  }

  protected escape(event: Event) {
    if (!event.defaultPrevented && !this.modals.open()) this.dismiss();
  }

  protected press({ clientY }: PointerEvent) {
    this.start = clientY;
    this.dragging.set(true);
  }

  protected drag({ clientY, pointerId }: PointerEvent) {
    const distance = clientY - this.start;
    if (!this.dragging() || (distance <= TAP_SLACK && !this.dragY())) return;
    // From now on the release is no click on a button.
    if (!this.dragY()) this.card().nativeElement.setPointerCapture(pointerId);
    this.dragY.set(Math.max(0, distance));
  }

  protected release({ clientY }: PointerEvent) {
    if (this.dragging() && clientY - this.start >= FAR_ENOUGH) this.dismiss();
    else this.putBack();
    this.dragging.set(false);
  }

  protected putBack() {
    this.dragging.set(false);
    this.dragY.set(0);
  }
}
