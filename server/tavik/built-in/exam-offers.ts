import type { StudyFacts } from '../study-facts';
import { examSubjectNames, sourcesAbout } from './exam-subjects';
import { decksAbout } from './decks-about';

const ENOUGH_CARDS = 4;

/** Whether an exam about a topic can be had, from the own cards too. */
export const canAskAbout = (topic: string, decks: StudyFacts['decks'] = []) =>
  sourcesAbout(topic).sources.length > 0 ||
  decksAbout(decks)(topic).some(({ cardCount }) => cardCount >= ENOUGH_CARDS);

const known = examSubjectNames.join('، ');
export const noQuestions = `برای این موضوع سؤالی ندارم. خودم از این درس‌ها می‌پرسم: ${known}. برای بقیه، در دانشنامه دسته‌ای با همین نام بساز و دست‌کم چهار فلش‌کارت در آن بگذار.`;
