/*
 * Holds the fixed texts of the room chat and turns them into two views built once at load: a
 * catalogue grouped by category, for offering them, and a map by id, for looking one up. Both come
 * from the same table and share the same message objects, so a text added there appears in both.
 */
import type { MessagePreset, PresetCatalogue } from '#contract/room-chat';

/**
 * All that can be said in a room, by category. A text that changes its meaning gets a new id: what was sent keeps
 * its own words, and devices that still offer the old id are told that it is gone.
 */
const presets: Record<string, Record<string, string>> = {
  GENERAL: {
    hello: 'سلام بچه‌ها 👋',
    here: 'من هم آمدم',
    start: 'شروع کنیم؟',
    well_done: 'آفرین، عالی بود 👏',
    thanks: 'ممنون 🙏',
    keep_going: 'ادامه بده، داری خوب می‌روی',
    together: 'با هم می‌توانیم 💪',
    yes: 'موافقم',
    no: 'این بار نه',
    back_soon: 'چند دقیقه دیگر برمی‌گردم',
    good_night: 'شب بخیر، تا فردا 🌙',
    bye: 'من می‌روم، موفق باشید',
  },
  STUDY: {
    focus: 'وقت تمرکز است، گوشی‌ها کنار 📵',
    pomodoro: 'یک پومودورو با هم برویم؟ ⏱️',
    break: 'وقت استراحت است ☕',
    break_over: 'استراحت تمام شد، برگردیم سر درس',
    one_more: 'یک پارت دیگر هم بخوانیم؟',
    goal_done: 'هدف امروزم تمام شد ✅',
    halfway: 'نصف راه را رفته‌ام',
    tired: 'خسته شدم، ولی ادامه می‌دهم',
    water: 'یک لیوان آب یادتان نرود 💧',
    stretch: 'بلند شوید، کمی کش‌وقوس بیایید',
    last_push: 'آخرش است، کم نیاورید 🔥',
    silence: 'لطفاً چند دقیقه سکوت',
  },
  CLASS: {
    which_subject: 'امروز چه درسی می‌خوانید؟',
    same_subject: 'من هم همین درس را می‌خوانم',
    maths: 'دارم ریاضی می‌خوانم',
    physics: 'دارم فیزیک می‌خوانم',
    chemistry: 'دارم شیمی می‌خوانم',
    biology: 'دارم زیست می‌خوانم',
    literature: 'دارم ادبیات می‌خوانم',
    language: 'دارم زبان می‌خوانم',
    tests: 'دارم تست می‌زنم 📝',
    review: 'دارم مرور می‌کنم',
    hard: 'این مبحث سخت است 😅',
    got_it: 'بالاخره فهمیدمش 🎉',
  },
  SCHOOL: {
    exam_tomorrow: 'فردا امتحان دارم',
    good_luck: 'امتحانت را عالی می‌دهی 🍀',
    exam_went_well: 'امتحانم خوب شد 😊',
    exam_went_badly: 'امتحانم خوب نشد، جبران می‌کنم',
    homework: 'تکلیف‌هایم مانده',
    homework_done: 'تکلیف‌هایم تمام شد ✅',
    finals: 'برای نهایی‌ها آماده می‌شوم',
    night_before: 'شب امتحان است، فقط مرور',
    school_bell: 'باید بروم مدرسه 🎒',
  },
  UNIVERSITY: {
    konkur: 'برای کنکور می‌خوانم 🎯',
    mock_exam: 'این هفته آزمون دارم',
    analysis: 'دارم آزمونم را تحلیل می‌کنم',
    dream: 'به رشته‌ای که می‌خواهیم می‌رسیم 🎓',
    every_day: 'هر روز یک قدم نزدیک‌تر',
    term_exams: 'امتحان‌های پایان ترم نزدیک است',
    project: 'دارم روی پروژه‌ام کار می‌کنم',
    class_now: 'الان کلاس دارم',
    thesis: 'دارم پایان‌نامه می‌نویسم',
  },
};

/**
 * A plain number that does not follow from the texts: editing them leaves it as it is.
 */
export const PRESET_VERSION = 1;

/**
 * Only the category is lowercased: STUDY and one_more give "study.one_more". Renaming either key
 * therefore changes the id, and the old one is no longer found.
 */
const idOf = (category: string, name: string) => `${category.toLowerCase()}.${name}`;

/**
 * Categories and messages keep the order in which they are written above, as Object.entries does
 * for keys that are not whole numbers. The category id stays in capitals, unlike the prefix of its
 * messages.
 */
export const presetCatalogue: PresetCatalogue = {
  categories: Object.entries(presets).map(([category, messages]) => ({
    id: category,
    messages: Object.entries(messages).map(([name, text]) => ({ id: idOf(category, name), text })),
  })),
};

/**
 * A later entry would replace an earlier one with the same id, so category names must differ by
 * more than their case.
 */
const byId = new Map(
  presetCatalogue.categories.flatMap(({ messages }) => messages).map(preset => [preset.id, preset]),
);

/**
 * Matches the exact id, so "STUDY.one_more" finds nothing. Undefined means the id is not, or no
 * longer, in the table, and the caller has to handle that.
 */
export const findPreset = (id: string): MessagePreset | undefined => byId.get(id);
