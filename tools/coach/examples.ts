import { readdirSync, readFileSync } from 'node:fs';
import { markOf, meanings } from '../../server/tavik/built-in/kind-after';
import { type QuestionKind, questionKinds } from '../../server/tavik/built-in/question-kind';
import { readyAnswers } from '../../server/tavik/built-in/ready-answers';
import { isOwn, type Wish, wishes } from '../../server/tavik/built-in/wish';

export interface Example {
  text: string;
  /** The place in the list of kinds. */
  kind: number;
}

const urlOf = (path: string) => new URL(path, import.meta.url);
const linesIn = (text: string) => text.split('\n').filter(Boolean);
export const linesOf = (path: string) => linesIn(readFileSync(urlOf(path), 'utf8'));
export const filesIn = (folder: string) =>
  readdirSync(urlOf(folder), { withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(({ name }) => `${folder}/${name}`);
export const foldersIn = (folder: string) => readdirSync(urlOf(folder)).map(name => `${folder}/${name}`);

export const messageKinds = ['calls', 'sorrow', 'others'] as const;
export const messagesIn = (folder: string): Example[] =>
  messageKinds.flatMap((name, kind) => linesOf(`${folder}/${name}.txt`).map(text => ({ text, kind })));

export interface QuestionExample extends Example {
  /** The place in the list of ready answers; -1 where none is known to fit. */
  answer: number;
  /** The place in the list of wishes; -1 for questions that are not about the student's own. */
  wish: number;
}

const partsOf = (path: string) =>
  readFileSync(urlOf(path), 'utf8')
    .split(/^# /m)
    .slice(1)
    .map(part => {
      const [name = '', ...texts] = linesIn(part);
      return { name, texts };
    });

/** A part begins with the kind and mostly with what is wanted: # greeting thanks, # past-study best-day */
function kindIn(name: string, isWhole = true) {
  const [kind, wanted] = name.split(' ') as [QuestionKind, string?];
  const place = {
    kind: questionKinds.indexOf(kind),
    answer: readyAnswers.indexOf(name),
    wish: isOwn.has(kind) ? wishes.indexOf(wanted as Wish) : -1,
  };
  const isKnown = wanted === undefined ? !isWhole || !isOwn.has(kind) : place.answer >= 0 || place.wish >= 0;
  if (place.kind < 0 || !isKnown) throw new Error(`There are examples of an unknown kind: ${name}`);
  return place;
}

export const questionsIn = (path: string): QuestionExample[] =>
  partsOf(path).flatMap(({ name, texts }) => {
    const place = kindIn(name);
    return texts.map(text => ({ text, ...place }));
  });

type Place = Omit<QuestionExample, 'text'>;
/** As the coach marks a question that it has answered. */
export const marksOf = ({ kind, wish, answer }: Place) => [
  markOf('kind', kind),
  ...(wish >= 0 ? [markOf('wish', wish)] : []),
  ...(answer >= 0 ? [markOf('entry', answer)] : []),
];

/** Their parts begin with what the question before it was about: # exam-days > plan, # tests weak-tests > advice maths */
export const followUpsIn = (path: string) =>
  partsOf(path).flatMap(({ name, texts }) => {
    const [before, wanted] = name.split(' > ') as [string, string];
    const place = wanted === 'another' ? { answer: -1, wish: -1 } : kindIn(wanted);
    const kind = meanings.indexOf(wanted.split(' ')[0] as QuestionKind);
    const marks = marksOf(kindIn(before, false));
    return texts.map(text => ({ text, ...place, kind, marks }));
  });
