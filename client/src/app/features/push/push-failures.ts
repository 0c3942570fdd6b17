/**
 * Gives each reason for missing push messages a text for the student and a word on whether trying
 * again makes sense. The table's keys form the PushFailure type, so a new reason needs only an
 * entry there, and the lookups need no fallback. Errors from a phone's push service are sorted
 * into these reasons by the words in their message.
 */
interface Failure {
  text: string;
  /** Whether it makes sense to try again. */
  retry: boolean;
}

const failures = {
  offline: { text: 'اینترنت وصل نیست. وصل که شد دوباره بزن.', retry: true },
  'worker-off': {
    text: 'در این نسخه‌ی آزمایشی اعلان وب خاموش است. روی نسخه‌ی نهایی سایت کار می‌کند.',
    retry: false,
  },
  'worker-slow': {
    text: 'برنامه هنوز آماده‌ی گرفتن اعلان نیست. چند ثانیه صبر کن و دوباره بزن.',
    retry: true,
  },
  'server-no-key': {
    text: 'اعلان فعلاً در دسترس نیست. این از طرف سرور است و کاری از تو برنمی‌آید.',
    retry: false,
  },
  'server-key-error': { text: 'گرفتن اجازه از سرور نشد. اینترنت را بررسی کن و دوباره بزن.', retry: true },
  'browser-no-subscription': {
    text: 'مرورگر نتوانست به سرویس اعلان وصل شود. اینترنت را بررسی کن و اگر فیلترشکن داری، روشنش کن و دوباره بزن.',
    retry: true,
  },
  'server-register': {
    text: 'اجازه داده شد، اما سرور این دستگاه را ثبت نکرد. کمی بعد دوباره بزن.',
    retry: true,
  },
  'firebase-missing': {
    text: 'این نسخه از برنامه برای اعلان آماده نشده است. نسخه‌ی تازه‌تر را از سایت یا فروشگاه نصب کن.',
    retry: false,
  },
  'no-google-services': {
    text: 'این گوشی سرویس‌های گوگل ندارد و اعلان اندروید بدون آن کار نمی‌کند. اعلان‌ها را داخل برنامه می‌بینی.',
    retry: false,
  },
  'device-register': {
    text: 'ثبت این دستگاه برای اعلان نشد. اینترنت را بررسی کن و دوباره بزن.',
    retry: true,
  },
} satisfies Record<string, Failure>;

/** Why this device gets no push messages. */
export type PushFailure = keyof typeof failures;

export const pushFailureText = (failure: PushFailure) => failures[failure].text;
export const pushFailureRetryable = (failure: PushFailure) => failures[failure].retry;

/** What a phone's push service means by its error. */
export function classifyNativePushError(error: unknown): PushFailure {
  // Something thrown that is no Error is turned into text; a plain object becomes "[object
  // Object]", matches nothing and ends as "device-register".
  const text = error instanceof Error ? error.message : String(error);
  if (/FirebaseApp|google-services|not initialized|MISSING_INSTANCEID|API key/i.test(text)) {
    return 'firebase-missing';
  }
  // The checks run from the specific to the general: a message with both IOException and
  // SERVICE_NOT_AVAILABLE stops here and isn't taken for a lost connection.
  if (/SERVICE_NOT_AVAILABLE|play services|GooglePlayServices|PLAY_SERVICES|GMS/i.test(text)) {
    return 'no-google-services';
  }
  return /network|timeout|timed out|IOException|UnknownHost/i.test(text) ? 'offline' : 'device-register';
}
