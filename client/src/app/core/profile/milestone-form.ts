/*
 * Takes a milestone through its shapes: a new or stored one becomes a form whose texts are never
 * null, the form is checked, and a request is made in which a blank description or link is null
 * again. toMilestoneRequest checks neither title nor day, so validateMilestoneForm has to come
 * first.
 */
import type { MilestoneRecord, MilestoneRequest, TimelineItem } from '#contract/profile';
import { MilestoneCategory } from '#contract/rules/milestone-category';
import { foldPersianText } from '#contract/rules/persian-text';
import { isInvalidProfileLink, normaliseSocialLink, safeHttpUrl } from '#contract/rules/social-link';
import { isoDayKey } from '#app/shared/persian/dates';

/** An important moment as its owner writes it down. */
export interface MilestoneForm {
  /** Of the one that is edited. */
  id: string | null;
  title: string;
  description: string;
  /** yyyy-mm-dd */
  occurredOn: string;
  category: MilestoneCategory;
  linkUrl: string;
  isPinned: boolean;
  isPublic: boolean;
}
/**
 * A field without a key is fine, so an empty object means that the form can be sent.
 */
export type MilestoneFormErrors = Partial<Record<keyof MilestoneForm, string>>;

export function newMilestoneForm(today = new Date()): MilestoneForm {
  return {
    id: null,
    title: '',
    description: '',
    occurredOn: isoDayKey(today),
    category: MilestoneCategory.Achievement,
    linkUrl: '',
    isPinned: false,
    isPublic: true,
  };
}

/**
 * The day is cut from the text and not parsed, so '2026-11-10T00:00:00Z' gives '2026-11-10' in any
 * time zone.
 */
export function toMilestoneForm(item: TimelineItem): MilestoneForm {
  const { id, title, description, occurredOn, category, linkUrl, isPinned, isPublic } = item;
  return {
    id,
    title,
    description: description ?? '',
    occurredOn: occurredOn.slice(0, 10),
    category: category ?? MilestoneCategory.Achievement,
    linkUrl: linkUrl ?? '',
    isPinned,
    isPublic,
  };
}

/**
 * Spreading `false` adds no key, so only the fields at fault appear, in the order written here.
 */
export function validateMilestoneForm({ title, occurredOn, linkUrl }: MilestoneForm): MilestoneFormErrors {
  return {
    ...(!title.trim() && { title: 'یک عنوان بنویس.' }),
    ...(!occurredOn && { occurredOn: 'تاریخ را انتخاب کن.' }),
    ...(isInvalidProfileLink('website', linkUrl) && { linkUrl: 'این لینک درست نیست.' }),
  };
}

export function toMilestoneRequest(form: MilestoneForm): MilestoneRequest {
  const { occurredOn, category, isPinned, isPublic } = form;
  // Folding comes before the link is completed: 'sara.ir/۱' becomes 'sara.ir/1' and then gets its
  // https. A link of spaces alone ends as null.
  const link = foldPersianText(form.linkUrl).trim();
  return {
    title: form.title.trim(),
    description: form.description.trim() || null,
    occurredOn,
    category,
    linkUrl: link ? safeHttpUrl(normaliseSocialLink('website', link)) : null,
    isPinned,
    isPublic,
  };
}

export function milestoneToTimelineItem(milestone: MilestoneRecord): TimelineItem {
  // `kind` and `minutes` come after the spread, so they win over fields of the same name in the
  // record.
  return { ...milestone, kind: 'Milestone', minutes: 0 };
}
