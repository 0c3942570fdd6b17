import { readdirSync, readFileSync } from 'node:fs';

export interface Example {
  text: string;
  label: string;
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
  messageKinds.flatMap(label => linesOf(`${folder}/${label}.txt`).map(text => ({ text, label })));

/** Each part begins with the label of its texts: # greeting thanks, # past-study best-day */
export const questionsIn = (path: string): Example[] =>
  readFileSync(urlOf(path), 'utf8')
    .split(/^# /m)
    .slice(1)
    .flatMap(part => {
      const [label = '', ...texts] = linesIn(part);
      return texts.map(text => ({ text, label }));
    });

/** Their parts begin with what the question before it was about, too: # exam-days > plan, # tests | cards > same */
export const followUpsIn = (path: string) =>
  questionsIn(path).flatMap(({ text, label }) => {
    const [before, wanted] = label.split(' > ') as [string, string];
    return before.split(' | ').map(each => ({ text, before: each, label: wanted }));
  });

/** What students typed one after the other; an empty line ends a talk. */
export const talksIn = (path: string) => readFileSync(urlOf(path), 'utf8').split('\n\n').map(linesIn);
