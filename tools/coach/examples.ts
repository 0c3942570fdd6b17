import { readdirSync, readFileSync } from 'node:fs';
import { type QuestionKind, questionKinds } from '../../server/tavik/built-in/question-kind';
import { readyAnswers } from '../../server/tavik/built-in/ready-answers';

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
}

const partsOf = (path: string) =>
  readFileSync(urlOf(path), 'utf8')
    .split(/^# /m)
    .slice(1)
    .map(part => {
      const [name = '', ...texts] = linesIn(part);
      return { name, texts };
    });

/** A file has parts, which begin with the kind and maybe the ready answer: # greeting thanks */
export const questionsIn = (path: string): QuestionExample[] =>
  partsOf(path).flatMap(({ name, texts }) => {
    const kind = questionKinds.indexOf(name.split(' ')[0] as QuestionKind);
    const answer = readyAnswers.indexOf(name);
    if (kind < 0 || (answer < 0 && name.includes(' '))) {
      throw new Error(`${path} has questions of an unknown kind: ${name}`);
    }
    return texts.map(text => ({ text, kind, answer }));
  });

/** Their parts begin with the kind of the question before, and with what is meant: # exam-days > plan */
export const followUpsIn = (path: string) =>
  partsOf(path).flatMap(({ name, texts }) => {
    const [after, kind] = name.split(' > ').map(each => questionKinds.indexOf(each as QuestionKind));
    if (!(after! >= 0 && kind! >= 0)) throw new Error(`${path} has follow-ups of unknown kinds: ${name}`);
    return texts.map(text => ({ text, kind: kind!, after: questionKinds[after!]! }));
  });
