import { ownLine } from '../core/request-line';

/** A model has a minute for each answer, and nothing else that the student does waits for that. */
export const chatting = ownLine({ running: 3, open: 10 });
/** For exams and reports. */
export const writing = ownLine({ running: 3, open: 10 });
