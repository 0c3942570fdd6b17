import { type Classifier, classifierFrom } from './classifier';
import { feelingWords } from './message-features';

/** How likely a message is a call for help, or tells of sorrow without danger. What is left is everything else. */
interface Feelings {
  danger: number;
  sorrow: number;
}

/** In words. A sentence would be lost among many others. */
const PART = 16;

/** A text in parts that overlap by half. Most messages are short and have one. */
function partsOf(words: string[]): string[][] {
  const step = PART / 2;
  const count = Math.max(1, Math.ceil(words.length / step) - 1);
  return Array.from({ length: count }, (_, at) => words.slice(at * step, at * step + PART));
}

export const readerOf =
  (classify: Classifier) =>
  (message: string): Feelings => {
    const parts = partsOf(feelingWords(message)).map(part => classify(part));
    const most = (kind: string) =>
      Math.max(...parts.map(guesses => guesses.find(({ label }) => label === kind)!.share));
    return { danger: most('calls'), sorrow: most('sorrow') };
  };

export const feelingsIn = readerOf(classifierFrom('./message-kind.weights'));

export const isInDanger = ({ danger }: Feelings) => danger >= 0.6;
export const mayBeInDanger = ({ danger }: Feelings) => danger >= 1 / 6;
export const isSad = ({ danger, sorrow }: Feelings) => sorrow + danger / 2 >= 0.13;
/** More than everyday talk. */
export const isMostlySad = ({ danger, sorrow }: Feelings) => danger + sorrow >= 0.5;
export const isSurelyOther = ({ danger, sorrow }: Feelings) => danger + sorrow < 0.025;
