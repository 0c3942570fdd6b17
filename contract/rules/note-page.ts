/** How many notes the server gives at once. */
export const NOTE_PAGE = 100;
