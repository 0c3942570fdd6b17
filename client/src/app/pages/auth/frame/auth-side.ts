/*
 * Shows a headline that fits the current page, a fixed list of features and the number of
 * learners. The number comes from one request for the landing stats and counts as 0 until it
 * arrives. Its arrival starts a ramp that scales the displayed number up to the real one.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { AppConfigService } from '#app/core/config/app-config-service';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { formatCount } from '#app/shared/persian/numbers';
import { Icon } from '#app/shared/widgets/icon/icon';

const HEADLINES = {
  login: {
    lines: ['مربی هوش مصنوعی،', 'همیشه کنار شما'],
    text: 'مطالعه شما را ثبت می‌کند و هر روز مسیرتان را بهتر می‌کند.',
  },
  register: {
    lines: ['شروع سفر', 'یادگیری شما'],
    text: 'مربی کتاوو از همان جلسه اول کنار شماست.',
  },
  otp: {
    lines: ['ورود بدون رمز،', 'سریع و ایمن'],
    text: 'با شماره موبایل وارد شوید، بدون رمز عبور.',
  },
};
/**
 * Taken from the keys of the table, so a new headline widens the type by itself and a kind without
 * a headline does not compile.
 */
export type PanelKind = keyof typeof HEADLINES;

/** Beside the pages of the sign-in area on wide screens: what the app is, and how many use it. */
@Component({
  selector: 'app-auth-side',
  imports: [Icon],
  templateUrl: './auth-side.html',
  styleUrl: './auth-side.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'complementary', 'aria-label': 'درباره کتاوو' },
})
export class AuthSide {
  readonly kind = input.required<PanelKind>();
  protected readonly headline = computed(() => HEADLINES[this.kind()]);
  protected readonly features = [
    { icon: 'bot', title: 'مربی هوش مصنوعی', text: 'برنامه می‌چیند و مسیر را اصلاح می‌کند' },
    { icon: 'timer', title: 'ثبت مطالعه', text: 'تایمر زنده و ثبت دستی هر جلسه' },
    { icon: 'flashcard', title: 'فلش‌کارت', text: 'برای ماندگار شدن درس‌ها' },
  ];

  /** Undefined until the server has answered. */
  protected readonly stats = toSignal(inject(AppConfigService).getLandingStats());
  /**
   * Falls back to 0 while there is no answer, which also holds back the ramp below.
   */
  protected readonly learners = computed(() => this.stats()?.learners ?? 0);
  private readonly ramp = animatedProgress(() => this.learners() > 0, 1200);
  /**
   * The final number, independent of the ramp, while rising changes along with it.
   */
  protected readonly count = computed(() => formatCount(this.learners()));
  /**
   * Rounded because the product is seldom whole: with 1,235 learners and the ramp at 0.5, 617.5
   * becomes 618 before it is formatted.
   */
  protected readonly rising = computed(() => formatCount(Math.round(this.learners() * this.ramp())));
}
