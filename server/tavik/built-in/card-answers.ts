import type { StudyFacts } from '../study-facts';
import { findSubjects, type Question } from './question';
import { fold, holds } from './spoken-text';
import { bullets, fa, paragraphs, quote } from './words';

export const dueCards = ({ decks }: StudyFacts) => decks.reduce((sum, deck) => sum + deck.dueCards, 0);

const asksForDue = holds('مرور', 'نوبت', 'امروز', 'فردا', 'الان');
const asksForAll = holds(
  ...['چند', 'کلا', 'همه', 'تعداد', 'بلد', 'یاد', 'فراموش', 'سخت', 'حفظ', 'اشتباه', 'غلط'],
);

export function cards({ folded, subject }: Question, facts: StudyFacts): string | Promise<string> {
  const isAboutAll = facts.decks.length > 0 && asksForAll(folded) && !asksForDue(folded);
  if (!subject || !facts.decks.length) return isAboutAll ? knownCards(facts) : cardsToReview(facts);
  const decks = facts.decks.filter(({ name, subjectName }) =>
    [name, subjectName ?? ''].some(each => findSubjects(fold(each), [subject]).includes(subject)),
  );
  if (!decks.length) {
    return `دسته‌ای با نام ${subject} نداری. در [دانشنامه](/knowledge) می‌توانی یکی بسازی.`;
  }
  if (!isAboutAll) return cardsToReview({ ...facts, decks });
  return paragraphs(
    `**${fa(decks.reduce((sum, { cardCount }) => sum + cardCount, 0))} کارت** ${subject} داری:`,
    bullets(decks.slice(0, 6).map(({ name, cardCount }) => `${quote(name)}: ${fa(cardCount)} کارت`)),
  );
}

export function cardsToReview(facts: StudyFacts): string {
  if (!facts.decks.length) {
    return 'هنوز فلش‌کارتی نداری. در [دانشنامه](/knowledge) یک دسته بساز تا وقت مرورش را یادآوری کنم.';
  }
  const due = facts.decks.filter(deck => deck.dueCards);
  if (!due.length) return 'امروز نوبت مرور هیچ کارتی نیست. کارت‌هایت را به‌موقع مرور کرده‌ای.';
  return paragraphs(
    `نوبت مرور **${fa(dueCards(facts))} کارت** رسیده:`,
    bullets(due.slice(0, 6).map(({ name, dueCards: count }) => `${quote(name)}: ${fa(count)} کارت`)),
    'از [دانشنامه](/knowledge) شروعشان کن.',
  );
}

async function knownCards({ history }: StudyFacts): Promise<string> {
  const { count, known, forgotten } = await history.cards();
  return paragraphs(
    `**${fa(count)} کارت** داری و ${known ? `**${fa(known)} تا** را یاد گرفته‌ای` : 'هنوز هیچ‌کدام را کامل یاد نگرفته‌ای'}.`,
    forgotten.length > 0
      ? 'این‌ها را بیشتر از بقیه فراموش کرده‌ای:'
      : 'هنوز کارتی نیست که یاد گرفته و بعد فراموش کرده باشی.',
    bullets(
      forgotten.map(
        ({ front, deck, lapses }) => `${quote(front)}: ${fa(lapses)} بار، از دسته‌ی ${quote(deck)}`,
      ),
    ),
  );
}
