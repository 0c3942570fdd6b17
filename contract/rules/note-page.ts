/** How many notes the server gives at once. */
export const NOTE_PAGE = 100;
/** As soon as their texts come to so many letters, the server gives fewer. */
export const NOTE_PAGE_LETTERS = 500_000;

/** Whether there may be more notes behind these. */
export const isFullPage = (notes: readonly { content: string }[]): boolean =>
  notes.length === NOTE_PAGE ||
  notes.reduce((letters, { content }) => letters + content.length, 0) >= NOTE_PAGE_LETTERS;
