import * as z from 'zod';
import { moodNoteMax } from './rules/mood';

const choice = 'یکی از ۱ تا ۵ را انتخاب کنید.';
const level = z.int(choice).min(1, choice).max(5, choice);

/** How somebody feels today. Told again, it replaces what was told before. */
export const MoodRequest = z.object({
  /** From 1, the worst, to 5. */
  moodLevel: level,
  /** From 1, tired, to 5. */
  energyLevel: level,
  notes: z.string().trim().max(moodNoteMax, 'یادداشت خیلی بلند است.').optional(),
});
export type MoodRequest = z.infer<typeof MoodRequest>;

export interface MoodEntry extends Omit<MoodRequest, 'notes'> {
  notes: string | null;
}

export interface MoodEndpoints {
  /** Null while nothing has been told today. */
  'GET /mood/today': { reply: MoodEntry | null };
  'POST /mood': { body: MoodRequest; reply: MoodEntry };
}
