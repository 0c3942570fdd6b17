/*
 * Turns the result of a push checkup into labelled rows for the screen and into a plain text
 * report. Both are pure functions of the checkup, and the report is built from the same rows, so
 * the two cannot disagree. Answers have three values: true, false, and null for what could not be
 * found out. Hints are filled only where there is something to tell the student, and are empty
 * strings otherwise.
 */
import { pushFailureText } from '#app/features/push/push-failures';
import type { PushCheckup } from '#app/features/push/push-service';

export interface PushCheckupRow {
  key: 'supported' | 'permission' | 'ready' | 'server' | 'registered';
  label: string;
  level: 'ok' | 'bad' | 'unknown';
  value: string;
  hint: string;
}

/**
 * Has a word for each permission that the checkup can give. Only 'granted' and 'denied' get a firm
 * level in the row; 'prompt' and 'unsupported' count as 'unknown'.
 */
const permissions = {
  granted: 'داده شده',
  denied: 'سیستم بسته است',
  unsupported: 'ندارد',
  prompt: 'هنوز داده نشده',
};
export const platformNames = { web: 'مرورگر', android: 'اپ اندروید', ios: 'آیفون یا آیپد' };

/**
 * Null is tested first, because it is falsy too and would otherwise pass for a plain 'bad'.
 */
const levelOf = (answer: boolean | null) => (answer === null ? 'unknown' : answer ? 'ok' : 'bad');
/**
 * Follows the same order as `levelOf`. The caller gives the word for null, since the reason for
 * not knowing differs from row to row.
 */
const wordOf = (answer: boolean | null, unknown: string) =>
  answer === null ? unknown : answer ? 'بله' : 'نه';

/** A line for each thing that push notifications need on this device. */
export function checkupRows(info: PushCheckup): PushCheckupRow[] {
  const { platform, supported, permission, ready, serverKey, registered, registeredAt, devBuild } = info;
  // Used as a hint in the 'ready' and 'registered' rows. When it is empty, `||` falls through to
  // general advice.
  const failure = info.failure ? pushFailureText(info.failure) : '';
  // Starts with its own comma, because it is put straight after the 'yes' of the last row. Without
  // a registration time it is empty and the 'yes' stands alone.
  const time = registeredAt ? `، ${new Date(registeredAt).toLocaleString('fa-IR')}` : '';
  // The hints go from the most specific cause to the most general. With `ready` false in a
  // development build, the build is named even if there is a failure; in another build the
  // failure's text is shown, and failing that the advice to wait. With `ready` null there is no
  // hint, as nothing is known to be wrong. An unknown server key gives the advice about the
  // internet only when `ready` is true.
  const rows: PushCheckupRow[] = [
    {
      key: 'supported',
      label: 'این دستگاه اعلان را پشتیبانی می‌کند',
      level: levelOf(supported),
      value: wordOf(supported, ''),
      hint: supported
        ? ''
        : platform === 'ios'
          ? 'اول کتاوو را به صفحه اصلی اضافه کن و از همان‌جا باز کن.'
          : 'با کروم، فایرفاکس یا اج، یا با اپ اندروید امتحان کن.',
    },
    {
      key: 'permission',
      label: 'اجازه‌ی اعلان',
      level: permission === 'granted' ? 'ok' : permission === 'denied' ? 'bad' : 'unknown',
      value: permissions[permission],
      hint:
        permission === 'denied'
          ? 'از تنظیمات گوشی یا مرورگر اعلان کتاوو را روشن کن.'
          : permission === 'prompt'
            ? 'کلید «اعلان روی این دستگاه» را بزن و اجازه بده.'
            : '',
    },
    {
      key: 'ready',
      label: 'آماده بودن برنامه برای گرفتن اعلان',
      level: levelOf(ready),
      value: wordOf(ready, 'هنوز معلوم نیست'),
      hint:
        ready !== false
          ? ''
          : devBuild
            ? 'در حالت توسعه اعلان وب خاموش است؛ روی نسخه‌ی نهایی کار می‌کند.'
            : failure || 'چند ثانیه صبر کن و دوباره بررسی کن.',
    },
    {
      key: 'server',
      label: 'سرور اعلان را فعال کرده',
      level: levelOf(serverKey),
      value: wordOf(serverKey, 'نتوانستیم بپرسیم'),
      hint:
        serverKey === false
          ? 'این از طرف سرور است و کاری از تو برنمی‌آید.'
          : serverKey === null && ready
            ? 'اینترنت را بررسی کن و دوباره بررسی کن.'
            : '',
    },
    {
      key: 'registered',
      label: 'این دستگاه در سرور ثبت شده',
      level: levelOf(registered),
      value: registered ? `بله${time}` : 'نه',
      hint: registered ? '' : failure || 'کلید «اعلان روی این دستگاه» را روشن کن.',
    },
  ];
  // Android gets no 'server' row. As the report uses this list, the line is left out there too.
  return platform === 'android' ? rows.filter(({ key }) => key !== 'server') : rows;
}

/** What the student can send to the support. */
export function checkupReport(info: PushCheckup, version: string): string {
  // The last line carries the failure as it came, not the text made for the student, and is left
  // out when there is none.
  return [
    `گزارش اعلان کتاوو، نسخه ${version}`,
    `بستر: ${platformNames[info.platform]}`,
    ...checkupRows(info).map(({ label, value }) => `${label}: ${value}`),
    ...(info.failure ? [`آخرین خطا: ${info.failure}`] : []),
  ].join('\n');
}
