/*
 * Lets the student pick a shape, see its preview, and send or save the full picture. The card's
 * data exists once both the progress and today's answer are in; `ShareCardPreviews` watches it
 * together with the chosen shape and does the drawing. Sending and saving both go through
 * `withPicture`, which allows one job at a time and turns failures into a note. A failed load and
 * a failed drawing share one message slot and one retry.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { temporary } from '#app/core/temporary';
import { shareCardData } from '#app/features/share-card/share-card-data';
import type { ShareCardImage } from '#app/features/share-card/share-card-renderer';
import { GamificationProgressService } from '#app/features/study/gamification-progress-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { ShareCardPreviews } from './share-card-previews';

const NOTE_TIME = 6000;
const SENT_TIME = 1800;

const messages = {
  fonts: 'فونت تصویر بارگذاری نشد. اینترنت را بررسی کن و دوباره تلاش کن.',
  draw: 'ساختن تصویر انجام نشد. دوباره تلاش کن.',
  data: 'اطلاعات پیشرفتت نرسید. اینترنت را بررسی کن و دوباره تلاش کن.',
};

/** Shows the student's progress as a picture in two shapes, to send or to save. */
@Component({
  selector: 'app-share-card-modal',
  imports: [Icon, Sheet, Tabs, UiButton],
  templateUrl: './share-card-modal.html',
  styleUrl: './share-card-modal.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ShareCardModal {
  private readonly phone = inject(NativeBridgeService);
  private readonly session = inject(AuthSessionService);
  private readonly progressService = inject(GamificationProgressService);

  readonly todayMinutes = input(0);
  /** Whether the server has answered for today, well or not. */
  readonly statsReady = input(false);
  readonly closed = output();

  protected readonly shapes = [
    { id: 'story', label: 'استوری', aspect: 9 / 16 },
    { id: 'square', label: 'مربع', aspect: 1 },
  ] as const;
  protected readonly names = this.shapes.map(({ label }) => label);
  protected readonly index = signal(0);
  /**
   * The assertion holds while `index` is 0 or 1, the places in `shapes`.
   */
  protected readonly variant = computed(() => this.shapes[this.index()]!.id);

  /**
   * Null keeps anything from being drawn too early. Without the `statsReady` check a picture could
   * be made with 0 minutes while the real number was still on its way.
   */
  private readonly data = computed(() => {
    const progress = this.progressService.progress();
    if (!progress || !this.statsReady()) return null;
    return shareCardData(this.session.user(), progress, this.todayMinutes());
  });
  /**
   * Must come after `data` and `variant`, which it takes as arguments, and must be made in an
   * initializer because its class calls `inject`.
   */
  protected readonly previews = new ShareCardPreviews(this.data, this.variant);
  /**
   * Loading has ended and still there is no progress. Before that, missing progress just means
   * waiting.
   */
  private readonly dataFailed = computed(
    () => this.progressService.loaded() && !this.progressService.progress(),
  );
  /**
   * Missing data goes first, as nothing can be drawn without it.
   */
  protected readonly problem = computed(() => {
    const problem = this.dataFailed() ? 'data' : this.previews.problem();
    return problem && messages[problem];
  });
  protected readonly waiting = computed(() =>
    this.data() ? 'در حال ساختن تصویر…' : 'چند لحظه صبر کن، اطلاعاتت دارد می‌رسد…',
  );

  protected readonly busy = signal(false);
  protected readonly preparing = signal(false);
  protected readonly sent = temporary(false, SENT_TIME);
  protected readonly note = temporary('', NOTE_TIME);
  /**
   * Needs the preview of the chosen shape, so switching to one that isn't drawn yet disables
   * sending until it is.
   */
  protected readonly canSend = computed(() => !!this.previews.current() && !this.busy());

  protected retry() {
    // Drawing again would be no use without data. Once the progress arrives, `data` changes and
    // the previews start by themselves.
    if (this.dataFailed()) this.progressService.load(true).subscribe();
    else this.previews.retry();
  }

  protected send() {
    return this.withPicture(async ({ blob }, name) => {
      // The full picture is kept by `previews`, so the next tap gets it without drawing and can
      // share in time.
      if (needsAnotherTap()) return this.note.show('عکس آماده شد. یک بار دیگر «فرستادن» را بزن.');
      const text = 'پیشرفت مطالعه‌ام در کتاوو';
      const outcome = await this.phone.shareFile(blob, name, 'کتاوو', text);
      if (outcome === 'shared') this.sent.show(true);
      // Just 'unsupported' falls back to a download. Any other outcome ends here without a note.
      if (outcome !== 'unsupported') return;
      this.note.show(
        this.phone.download(blob, name)
          ? 'این گوشی فرستادن عکس را پشتیبانی نمی‌کند، برای همین عکس در دانلودهایت ذخیره شد.'
          : 'فرستادن و ذخیره‌ی عکس انجام نشد. دوباره تلاش کن.',
      );
    });
  }

  protected save() {
    return this.withPicture(({ blob }, name) =>
      this.note.show(
        this.phone.download(blob, name)
          ? 'عکس ذخیره شد؛ در دانلودهایت پیدایش کن.'
          : 'ذخیره‌ی عکس انجام نشد. دوباره تلاش کن.',
      ),
    );
  }

  /** One at a time. */
  private async withPicture(use: (image: ShareCardImage, name: string) => void | Promise<void>) {
    // `busy` is part of `canSend`, so a second tap during a job does nothing.
    if (!this.canSend()) return;
    this.busy.set(true);
    this.preparing.set(true);
    try {
      // Null when the sheet was closed during the drawing; then nothing is sent or saved.
      const image = await this.previews.full();
      this.preparing.set(false);
      // Awaited, so that `busy` lasts until sharing is over and a failure in `use` also reaches
      // the catch below.
      if (image) await use(image, `ketavo-${image.variant}.jpg`);
    } catch {
      this.note.show(messages.draw);
    } finally {
      // Already false after a good drawing; this covers the one that threw.
      this.preparing.set(false);
      this.busy.set(false);
    }
  }
}

/** Browsers share only soon after a tap, and a slow phone may have drawn for longer. */
function needsAnotherTap(): boolean {
  // Either may be missing in a browser. Without `share` there is no tap to wait for, and without
  // `userActivation` the answer can't be known, so sending goes ahead.
  const { share, userActivation } = navigator as Partial<Navigator>;
  return !!share && userActivation?.isActive === false;
}
