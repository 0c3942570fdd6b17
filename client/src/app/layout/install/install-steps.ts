/*
 * Holds the written steps of the install guide as plain data: one list puts the tabs in order and
 * names them, and the other gives the steps under each platform id. The guide finds a tab by its
 * index and then takes the steps by that tab's id.
 */
import type { InstallPlatform } from '#app/core/install/install-platform';

export interface InstallStep {
  text: string;
  hint?: string;
  icon?: string;
  /** Points at a control of the browser. */
  isKey?: true;
}

/**
 * The order here is the order of the tabs, and the guide's selected index counts along it.
 */
export const installTabs: readonly { id: InstallPlatform; label: string }[] = [
  { id: 'android', label: 'اندروید' },
  { id: 'ios', label: 'آیفون' },
  { id: 'desktop', label: 'کامپیوتر' },
];

/**
 * The Record type makes a new platform fail to compile until it has steps.
 */
export const installSteps: Record<InstallPlatform, readonly InstallStep[]> = {
  android: [
    { text: 'این صفحه را در کروم باز کن.' },
    { text: 'روی منوی سه‌نقطه بالای صفحه بزن.', icon: 'more', isKey: true },
    { text: '«نصب برنامه» یا «افزودن به صفحه اصلی» را انتخاب کن.', icon: 'install' },
    { text: 'تأیید کن؛ آیکون کتاوو روی صفحه گوشی می‌آید.', icon: 'check' },
  ],
  ios: [
    { text: 'این صفحه را در Safari باز کن.', hint: 'کروم روی آیفون نصب ندارد.' },
    {
      text: 'دکمه اشتراک‌گذاری پایین صفحه را بزن.',
      hint: 'مربعی با فلش رو به بالا.',
      icon: 'share',
      isKey: true,
    },
    { text: 'پایین بیا و «Add to Home Screen» را بزن.', icon: 'plus-square' },
    { text: '«Add» را بزن؛ آیکون کتاوو اضافه می‌شود.', icon: 'check' },
  ],
  desktop: [
    { text: 'این صفحه را در کروم یا Edge باز کن.' },
    {
      text: 'آیکون نصب را در نوار آدرس بزن.',
      hint: 'کنار ستاره‌ی نشان‌گذاری.',
      icon: 'install',
      isKey: true,
    },
    { text: '«Install» را بزن تا در پنجره‌ی جدا باز شود.', icon: 'check' },
  ],
};
