/*
 * Holds ready replies to follow-up questions, looked up first by the name of the earlier answer
 * and then by the kind of follow-up. Several names share one row, so a changed reply changes for
 * all of them. A row may leave out kinds it has no reply for.
 */
import type { Row } from './row';

export const aboutGoal: Row = {
  tells: 'هر چقدر شد حساب است: همین حالا یک نوبت ۲۵ دقیقه‌ای بخوان، و فردا زودتر شروع کن.',
  hard: 'پس هدفت را کمتر کن، آن‌قدر که بیشتر روزها به آن برسی. در [تنظیمات](/settings)، بخش «مطالعه»، عوضش می‌کنی.',
  when: 'نه همه را در یک روز: هر روز یک نوبت ۲۵ دقیقه‌ای بیشتر بخوان، و بقیه را جمعه.',
};

/**
 * Serves three different answers about cards, so the wording assumes no number of cards due.
 */
export const aboutCards: Row = {
  how: 'در [دانشنامه](/knowledge)، بخش «فلش‌کارت»، یک دسته بساز و سؤال و پاسخ هر کارت را بنویس؛ همان‌جا مرورشان هم می‌کنی.',
  right: 'خوب است همین امروز مرورشان کنی، ولی یک‌جا لازم نیست: اگر زیادند، نصفشان را حالا و نصفشان را شب.',
  failing: 'چیزی از دست نمی‌رود: کارت‌هایی که امروز مرور نکنی، فردا کنار کارت‌های فردا می‌آیند.',
};

const aboutHours: Row = {
  right:
    'هر ساعتی که هر روز بتوانی سرش بنشینی خوب است. درس سخت را برای وقتی بگذار که سرحال‌تری، و شب از خوابت کم نکن.',
};

/**
 * Shared by answers about different subjects, so the replies name none.
 */
const aboutWaiting: Row = {
  when: 'همین امروز، تا بیشتر از این عقب نماند: نیم ساعت برای شروع بس است. بعد هفته‌ای دو بار سراغش برو.',
  feeling: 'زود جبران می‌شود: امروز نیم ساعت مرورش کن، و بعد هفته‌ای دو بار.',
};

/** After answers from the student's own figures, goals and cards. */
export const ownFigures: Record<string, Row> = {
  'cards-due': aboutCards,
  'cards-known': aboutCards,
  'cards-hard': aboutCards,
  hours: aboutHours,
  'best-hours': aboutHours,
  last: aboutWaiting,
  neglected: aboutWaiting,
  'least-subject': aboutWaiting,
  'goal-today': aboutGoal,
  'goal-span': aboutGoal,
  'goal-fit': aboutGoal,
};
