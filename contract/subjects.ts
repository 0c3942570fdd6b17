import * as z from 'zod';

export const SubjectQuery = z.object({ systemOnly: z.stringbool().default(true) });

export interface Subject {
  id: string;
  name: string;
  nameEn?: string;
  category?: string;
  /** As #rrggbb. */
  color: string;
  /** One emoji or a few letters. */
  icon: string;
}

export interface SubjectEndpoints {
  'GET /content/subjects': { query: { systemOnly?: boolean }; reply: Subject[] };
}
