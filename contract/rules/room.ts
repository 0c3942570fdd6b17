export const TITLE_MAX = 60;
export const DESCRIPTION_MAX = 160;
export const REPORT_MAX = 500;
/** How many rooms the list of the most crowded ones holds at most. */
export const MAX_CROWDED = 100;
/** How long a ban can last that is not for good. */
export const BAN_MINUTES = [5, 15, 60, 1440, 10_080, 43_200] as const;
