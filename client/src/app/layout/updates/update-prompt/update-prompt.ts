/*
 * Derives the wording of an update dialog from two sources held by the injected AppUpdateService:
 * a store update and a deployed build. Where both exist, the store update decides the text and the
 * version alike. Nothing is kept here; postponing is handed back to the same service.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { buildInfo } from '#app/core/environment';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { AppUpdateService } from '../app-update-service';

/** Offers the new version over whatever is shown. */
@Component({
  selector: 'app-update-prompt',
  imports: [Backdrop, Icon, Modal, Overlay, Spinner, UiButton],
  templateUrl: './update-prompt.html',
  styleUrl: './update-prompt.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class UpdatePrompt {
  protected readonly updates = inject(AppUpdateService);
  /**
   * No store update also gives false, so a deployed build alone never makes the update compulsory.
   */
  protected readonly required = computed(() => !!this.updates.storeUpdate()?.required);

  protected readonly text = computed(() => {
    const store = this.updates.storeUpdate();
    if (!store) {
      return 'نسخه‌ی تازه با بهبودها و رفع اشکال آماده‌ست. برای دریافتش کافیه یک بار به‌روزرسانی کنی.';
    }
    // Notes that came with the update win even over the text for a required one; an empty string
    // falls through to the fixed texts.
    if (store.notes) return store.notes;
    return store.required
      ? 'این نسخه دیگر پشتیبانی نمی‌شود. برای استفاده از کتاوو، نسخه‌ی جدید را از همان فروشگاهی که برنامه را نصب کرده‌اید دریافت کنید.'
      : 'نسخه‌ی تازه با بهبودها و رفع اشکال منتشر شده. با یک لمس از فروشگاه به‌روزرسانی کنید.';
  });

  protected readonly version = computed(() => {
    const store = this.updates.storeUpdate();
    if (store) return store.version;
    // As long as no deployed record is known, the empty object makes the version undefined instead
    // of throwing.
    const { version } = this.updates.deployed() ?? {};
    // A new build may carry the running version's number, which would tell the reader nothing.
    // Running 1.4.0 with 1.4.0 deployed gives undefined; with 1.4.1 deployed it gives "1.4.1".
    return version === buildInfo.version ? undefined : version;
  });

  protected postpone() {
    // Ignored during an installation, so that the prompt can't be put off halfway through.
    if (!this.updates.installing()) this.updates.postpone();
  }
}
