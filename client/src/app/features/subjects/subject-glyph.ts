import type { Subject } from '#contract/subjects';
import {
  CATEGORY_GLYPHS,
  DEFAULT_SUBJECT_GLYPH,
  SUBJECT_GLYPHS,
  SUBJECT_NAME_GLYPHS,
  type SubjectGlyph,
} from './subject-glyphs';

/** A picture for any subject: by its English name, else its Persian name, else its category. */
export function subjectGlyph({ nameEn, name, category }: Partial<Subject>): SubjectGlyph {
  return (
    find(SUBJECT_GLYPHS, nameEn?.trim().toLowerCase()) ??
    find(SUBJECT_NAME_GLYPHS, name?.trim()) ??
    find(CATEGORY_GLYPHS, category?.trim()) ??
    DEFAULT_SUBJECT_GLYPH
  );
}

/** Students name subjects as they like, "constructor" included. */
function find(glyphs: Partial<Record<string, SubjectGlyph>>, key = ''): SubjectGlyph | undefined {
  return Object.hasOwn(glyphs, key) ? glyphs[key] : undefined;
}
