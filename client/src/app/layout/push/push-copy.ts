/*
 * Holds the Persian wording for asking about push notifications: the full question, the short
 * nudge and the way back after a refusal. The question's words are chosen by the reason for
 * asking, the nudge's by its kind, and the steps by the device. Nothing here keeps state.
 */
import { installPlatform } from '#app/core/install/install-platform';
import type { PushPromptReason } from '#app/features/push/prompt/push-prompt-scheduler';
import type { PushNudgeKind } from '#app/features/push/prompt/push-rules';

interface PromptCopy {
  title: string;
  text: string;
  sampleTitle: string;
  sampleText: string;
}

const usual: PromptCopy = {
  title: 'اعلان‌ها را روشن کنیم؟',
  text: 'وقتی کتاوو بسته است هم خبرت می‌کنیم تا چیزی را از دست ندهی. هر وقت خواستی از تنظیمات خاموشش کن.',
  sampleTitle: 'وقت مطالعه است',
  sampleText: 'امروز هنوز چیزی ثبت نکرده‌ای. ده دقیقه کافی است.',
};

/**
 * Partial on purpose of the type: a reason without an entry gets the usual wording, so a new
 * reason compiles without one.
 */
const byReason: Partial<Record<PushPromptReason, PromptCopy>> = {
  welcome: {
    title: 'خوش آمدی! خبرت کنیم؟',
    text: 'یادآور مطالعه، رویدادهای تقویم و خبرهای حساب را همان لحظه می‌فرستیم، حتی وقتی کتاوو بسته است. هر وقت خواستی از تنظیمات خاموشش کن.',
    sampleTitle: 'وقت مطالعه است',
    sampleText: 'برنامه‌ی امروزت آماده است. ده دقیقه کافی است.',
  },
  login: {
    title: 'روی این دستگاه هم خبرت کنیم؟',
    text: 'تازه وارد شدی. اگر اعلان را روشن کنی، یادآورها و خبرهای حسابت روی همین دستگاه هم می‌رسد، حتی وقتی برنامه بسته است.',
    sampleTitle: 'یادآور مطالعه',
    sampleText: 'نیم ساعت دیگر وقت درس ریاضی است.',
  },
  'calendar-reminder': {
    title: 'سر وقت یادت بیندازیم؟',
    text: 'رویداد را ساختی. اگر اعلان را روشن کنی، همان لحظه که لازم است خبرت می‌کنیم، حتی وقتی برنامه بسته است.',
    sampleTitle: 'یادآور تقویم',
    sampleText: 'امتحان ریاضی تا یک ساعت دیگر شروع می‌شود.',
  },
};

/**
 * An empty reason stops at the `&&` and ends at the usual wording too.
 */
export const pushPromptCopy = (reason: PushPromptReason | '') => (reason && byReason[reason]) || usual;

/**
 * A full record, unlike the one by reason: a new kind of nudge doesn't compile until it has its
 * words here.
 */
export const pushNudgeCopy: Record<PushNudgeKind, { text: string; action: string; icon: string }> = {
  ask: { text: 'یادآورها را از دست نده', action: 'روشن کن', icon: 'bell' },
  blocked: { text: 'اعلان‌ها در این دستگاه بسته است', action: 'راه باز کردن', icon: 'bell-off' },
  ios: { text: 'برای اعلان، کتاوو را به صفحه اصلی اضافه کن', action: 'راهنما', icon: 'bell' },
  hint: { text: 'باشه. هر وقت خواستی: تنظیمات ← اعلان‌ها', action: 'تنظیمات', icon: 'check' },
};

/** How a refused permission is given back, on this device. */
export function reEnableSteps(isNative: boolean): string[] {
  // Comes before the browser checks, as the app's own settings page counts here, whatever the user
  // agent says.
  if (isNative) {
    return [
      'دکمه‌ی زیر تو را به تنظیمات اعلان کتاوو می‌برد',
      'گزینه‌ی «نمایش اعلان‌ها» را روشن کن',
      'به کتاوو برگرد و دوباره امتحان کن',
    ];
  }
  // Firefox on iOS calls itself `FxiOS/`, so it isn't caught here and goes on to the check for
  // iOS.
  if (navigator.userAgent.includes('Firefox/')) {
    return [
      'روی قفل کنار نشانی سایت بزن',
      'در بخش «Permissions»، گزینه‌ی اعلان‌ها را پاک کن',
      'صفحه را تازه کن و دوباره امتحان کن',
    ];
  }
  if (installPlatform(navigator) === 'ios') {
    return [
      'به Settings › Notifications برو',
      'کتاوو را پیدا کن و «Allow Notifications» را روشن کن',
      'برنامه را از صفحه اصلی باز کن و دوباره امتحان کن',
    ];
  }
  // Any other browser ends here, so the list is never empty.
  return [
    'روی قفل یا آیکون کنار نشانی سایت بزن',
    'در «تنظیمات سایت»، اعلان‌ها را روی «اجازه» بگذار',
    'صفحه را تازه کن و دوباره امتحان کن',
  ];
}
