/** What the server answers a device that comes back into a call which is over. */
const OVER = ['ended', 'VoiceSession.Ended', 'VoiceSession.NotFound', 'Voice.Disabled'];

/** Why somebody was put out of a call, in a sentence for them. */
export function ejectionMessage(reason: string | null): string {
  if (reason === 'transferred') return 'گفتگوی صوتی شما به دستگاه دیگری منتقل شد.';
  if (reason && OVER.includes(reason)) return 'این گفتگوی صوتی به پایان رسیده است.';
  if (reason === 'Voice.Room.Left') return 'از این اتاق خارج شدید.'; // on another device
  if (reason?.includes('Banned')) return 'دسترسی شما به این اتاق بسته شده است.';
  if (reason?.includes('NotAccessible')) return 'دسترسی شما به این گفتگو بسته شد.';
  return 'مدیر اتاق شما را از این گفتگو خارج کرد.';
}
