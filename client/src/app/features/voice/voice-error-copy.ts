/**
 * Holds what the user is told when a call fails, and which of the server's codes lead to which
 * text. Each entry of the copy table joins a Persian title and body to one way out, and the keys
 * of that table are the error codes the client works with. Several server codes may share an
 * entry: both Sfu codes end at TransportUnavailable. For a server code that is not listed,
 * toVoiceError goes by the HTTP status and finally falls back to TransportUnavailable.
 */
export type VoiceRecovery = 'leave' | 'retry' | 'settings' | 'update';

/**
 * VoiceError picks one of these by its code when it is built, and two errors with the same code
 * share the same object, so it must not be changed in place.
 */
export interface VoiceErrorCopy {
  title: string;
  body: string;
  /** What the user can do about it. */
  recovery: VoiceRecovery;
}

const copy = (title: string, body: string, recovery: VoiceRecovery): VoiceErrorCopy => ({
  title,
  body,
  recovery,
});

/**
 * The satisfies check makes sure that each entry is complete, yet keeps the exact keys. With a
 * Record<string, VoiceErrorCopy> annotation instead, the keys would widen to string and a misspelt
 * code would compile.
 */
export const voiceErrorCopy = {
  RoomNotFound: copy('اتاق پیدا نشد', 'این اتاق دیگر در دسترس نیست.', 'leave'),
  RoomAccessDenied: copy('دسترسی ندارید', 'اجازه ورود به ویس چت این اتاق را ندارید.', 'leave'),
  RoomFull: copy('ظرفیت تکمیل است', 'ویس چت این اتاق پر است. کمی بعد دوباره تلاش کنید.', 'retry'),
  VoiceSessionNotFound: copy('گفتگو در دسترس نیست', 'این گفتگوی صوتی پیدا نشد.', 'leave'),
  VoiceSessionExpired: copy('گفتگو پایان یافته', 'این گفتگوی صوتی به پایان رسیده است.', 'leave'),
  TransportUnavailable: copy(
    'اتصال صوتی برقرار نشد',
    'سرویس صدا در دسترس نیست. کمی بعد دوباره تلاش کنید.',
    'retry',
  ),
  PathUnavailable: copy(
    'مسیر صوتی در دسترس نیست',
    'راهی برای برقراری صدا پیدا نشد. اتصال خود را بررسی کنید.',
    'retry',
  ),
  PathMigrationFailed: copy('جابه‌جایی انجام نشد', 'روی همان اتصال قبلی ادامه می‌دهیم.', 'retry'),
  E2eeInitializationFailed: copy(
    'رمزنگاری برقرار نشد',
    'گفتگوی رمزنگاری‌شده روی این دستگاه ممکن نیست. برای حفظ حریم خصوصی، وارد نشدیم.',
    'leave',
  ),
  KvcpProtocolError: copy('ارتباط با سرور قطع شد', 'پیام‌های گفتگو به‌درستی رد و بدل نشد.', 'retry'),
  CapabilityMismatch: copy(
    'نسخه برنامه سازگار نیست',
    'برای ورود به ویس چت، برنامه را به‌روزرسانی کنید.',
    'update',
  ),
  NetworkUnstable: copy('اینترنت ناپایدار است', 'اتصال شما پایدار نیست. اتصال خود را بررسی کنید.', 'retry'),
  PermissionDenied: copy('دسترسی میکروفون لازم است', 'بدون اجازه میکروفون نمی‌توانید صحبت کنید.', 'settings'),
  MicrophoneMissing: copy(
    'میکروفونی در دسترس نیست',
    'میکروفونی به این دستگاه وصل نیست، یا برنامه دیگری آن را گرفته است. می‌توانید فقط گوش دهید.',
    'retry',
  ),
  E2eeRequired: copy(
    'این گفتگو رمزنگاری‌شده نیست',
    'گفتگوی صوتی فقط به‌صورت رمزنگاری‌شده انجام می‌شود. این گفتگو پیش از آن آغاز شده؛ برای شروع گفتگوی تازه، یک بار آن را ببندید.',
    'leave',
  ),
  VoiceUnavailable: copy(
    'ویس چت فعلاً غیرفعال است',
    'گفتگوی صوتی در حال حاضر برای همهٔ اتاق‌ها غیرفعال است. این محدودیت موقتی است و به اتاق یا حساب شما ربطی ندارد.',
    'leave',
  ),
} satisfies Record<string, VoiceErrorCopy>;

/**
 * Derived from the table, so a new entry is a valid code at once, and removing or renaming one
 * breaks the build wherever the old code is still used, as in the map below.
 */
export type VoiceErrorCode = keyof typeof voiceErrorCopy;

/** By the server's code. */
export const voiceServerCodes: Partial<Record<string, VoiceErrorCode>> = {
  'Voice.Disabled': 'VoiceUnavailable',
  'Voice.E2ee.Unavailable': 'CapabilityMismatch',
  'Voice.E2ee.Disabled': 'E2eeRequired',
  'VoiceSession.NotFound': 'VoiceSessionNotFound',
  'VoiceSession.Ended': 'VoiceSessionExpired',
  'VoiceSession.Full': 'RoomFull',
  'VoiceSession.NotAParticipant': 'RoomAccessDenied',
  'VoiceSession.AlreadyJoined': 'VoiceSessionNotFound',
  'Voice.Room.NotAccessible': 'RoomNotFound',
  'Voice.Room.Restricted': 'RoomAccessDenied',
  'Voice.NotAllowedToSpeak': 'RoomAccessDenied',
  'Voice.NotAModerator': 'RoomAccessDenied',
  'Voice.Banned': 'RoomAccessDenied',
  'Voice.Sfu.Unavailable': 'TransportUnavailable',
  'Voice.Sfu.NotConfigured': 'TransportUnavailable',
  'Voice.Scope.NotConfigured': 'PathUnavailable',
  'Voice.Protocol.Version': 'CapabilityMismatch',
  'Voice.Protocol.Malformed': 'KvcpProtocolError',
  'Voice.Protocol.Replay': 'KvcpProtocolError',
  'Voice.Protocol.TooLarge': 'KvcpProtocolError',
  'Voice.RateLimited': 'NetworkUnstable',
  'Voice.Key.Stale': 'E2eeInitializationFailed',
  'Voice.DeviceKey.Invalid': 'E2eeInitializationFailed',
};
