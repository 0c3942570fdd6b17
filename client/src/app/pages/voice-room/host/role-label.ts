/*
 * Names a voice role in Persian; whatever is neither moderator nor speaker reads as listener.
 */
import type { VoiceRole } from '#contract/voice';

export function roleLabel(role: VoiceRole): string {
  if (role === 'moderator') return 'مدیر اتاق';
  return role === 'speaker' ? 'گوینده' : 'شنونده';
}
