/*
 * Holds the texts of the coach's preview sheet and the small surface its template works with: a
 * given opening time, a list of six promises and a signal for closing. Nothing is fetched or
 * worked out here. The parent passes the time in as finished text and decides what happens when
 * `closed` fires.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';

/**
 * Lives outside the class, so every instance shares one array. Each entry needs all three keys.
 */
const features = [
  {
    icon: 'compass',
    title: 'نقشه‌ی راه، مخصوص خودت',
    body: 'نه برنامه‌ی آماده‌ای که دست همه است؛ مسیری که از روی داده‌های خودِ تو ساخته می‌شود و هر هفته دقیق‌تر می‌شود.',
  },
  {
    icon: 'chart-line',
    title: 'آینه‌ی عملکرد',
    body: 'نشانت می‌دهد کدام درس دارد جلو می‌رود، کدام جا مانده، و کدام ساعت‌ها واقعاً به کارت آمده‌اند.',
  },
  {
    icon: 'alarm',
    title: 'ساعت طلایی‌ات را پیدا می‌کند',
    body: 'از روی تمرکز و انرژی روزهای گذشته می‌فهمد ذهنت چه ساعتی بهترین بازده را دارد و سنگین‌ترین درس‌ها را همان‌جا می‌گذارد.',
  },
  {
    icon: 'target',
    title: 'امروز از کجا شروع کنم؟',
    body: 'صبح که بیدار می‌شوی بدانی اول سراغ چه بروی — بدون دودلی، بدون تلف‌کردن نیم‌ساعت اول روز.',
  },
  {
    icon: 'search',
    title: 'ریشه‌ی اشتباه‌ها',
    body: 'فقط نمی‌گوید غلط زدی؛ الگوی پشت اشتباه‌هایت را پیدا می‌کند و تمرین درستش را جلویت می‌گذارد.',
  },
  {
    icon: 'chat',
    title: 'هر وقت خواستی، همان‌جا',
    body: 'ساعت دو بامداد پای یک مسئله گیر کرده‌ای؟ نه نوبت می‌خواهد، نه خسته می‌شود.',
  },
];

/** What the coach will do, told until it opens. */
@Component({
  selector: 'coach-preview',
  imports: [Icon, Sheet, UiButton],
  templateUrl: './coach-preview.html',
  styleUrl: './coach-preview.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoachPreview {
  /**
   * Text ready to show, not a date. Angular throws if a required input is read before it is set.
   */
  readonly when = input.required<string>();
  readonly closed = output();
  /**
   * Templates can't see module constants, so the list is handed on through a field.
   */
  protected readonly features = features;
}
