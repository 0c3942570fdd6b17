/** The longest note on a mood, in characters. */
export const moodNoteMax = 200;
