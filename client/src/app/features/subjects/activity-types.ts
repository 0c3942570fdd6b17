/*
 * Joins each kind of study with its label and picture in one ordered list, which also serves to
 * look up a label by id.
 */
import { activityLabels } from '#contract/rules/activity';
import type { ActivityRequest } from '#contract/study';
import { pictures, type SubjectGlyph } from './subject-glyphs';

export type ActivityTypeId = ActivityRequest['activityType'];

export interface ActivityType {
  id: ActivityTypeId;
  label: string;
  picture: SubjectGlyph;
}

export const DEFAULT_ACTIVITY_TYPE: ActivityTypeId = 'learning';

/**
 * The compiler checks the ids but not that all are present: a kind missing here gets an empty
 * label from `activityTypeLabel`.
 */
export const ACTIVITY_TYPES: readonly ActivityType[] = [
  { id: DEFAULT_ACTIVITY_TYPE, label: activityLabels.learning, picture: pictures.openBook },
  { id: 'test', label: activityLabels.test, picture: pictures.lightning },
  { id: 'review', label: activityLabels.review, picture: pictures.circlingArrows },
  { id: 'summary', label: activityLabels.summary, picture: pictures.clipboard },
  { id: 'exam', label: activityLabels.exam, picture: pictures.checked },
];

/** Empty for what is none of the types. */
export function activityTypeLabel(id: string | null | undefined): string {
  return ACTIVITY_TYPES.find(type => type.id === id)?.label ?? '';
}
