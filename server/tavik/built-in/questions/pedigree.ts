/*
 * Makes a question about how an illness is inherited, from a random family whose members are ill
 * or healthy. Each way of inheritance carries the observations that contradict it.
 * inheritanceInFamily draws families until these split the ways one against the rest, asks for the
 * odd one out, and builds the explanation from the reasons that applied. The same predicates thus
 * decide both the right answer and what is said about it.
 */
import { fa } from '../words';
import { pick, type Problem } from './question-source';

interface Family {
  /** Whether each of them has the illness. */
  father: boolean;
  mother: boolean;
  sons: boolean[];
  daughters: boolean[];
}

/**
 * When isSo holds, the family contradicts the way. The text is a clause that completes "is not it,
 * because …" in the explanation.
 */
type Reason = [isSo: (family: Family) => boolean, because: string];

/**
 * False for an empty list, so a family without children contradicts nothing.
 */
const has = (children: boolean[], isIll: boolean) => children.includes(isIll);
const all = ({ sons, daughters }: Family) => [...sons, ...daughters];

/** What speaks against each way in which an illness can be inherited. */
const ways: { name: string; against: Reason[] }[] = [
  {
    name: 'غیرجنسی بارز',
    against: [
      [
        family => !family.father && !family.mother && has(all(family), true),
        'بیماری بارز باید در پدر یا مادرِ فرزند بیمار هم دیده شود',
      ],
    ],
  },
  {
    name: 'غیرجنسی نهفته',
    against: [
      [
        family => family.father && family.mother && has(all(family), false),
        'پدر و مادری که هر دو بیماری نهفته دارند، فرزند سالم ندارند',
      ],
    ],
  },
  {
    name: 'وابسته به X بارز',
    against: [
      [
        family => !family.father && !family.mother && has(all(family), true),
        'بیماری بارز باید در پدر یا مادرِ فرزند بیمار هم دیده شود',
      ],
      [
        ({ father, daughters }) => father && has(daughters, false),
        'پدر بیمار دگره‌ی بارز X را به همه‌ی دخترانش می‌دهد و دختر سالم ندارد',
      ],
      [
        ({ mother, sons }) => !mother && has(sons, true),
        'پسر X خود را از مادر می‌گیرد، و مادر سالم دگره‌ی بارز ندارد',
      ],
    ],
  },
  {
    name: 'وابسته به X نهفته',
    against: [
      [
        ({ mother, sons }) => mother && has(sons, false),
        'مادر بیمار به همه‌ی پسرانش دگره‌ی بیماری را می‌دهد و پسر سالم ندارد',
      ],
      [
        ({ father, daughters }) => !father && has(daughters, true),
        'دختر یک X از پدر می‌گیرد، و پدر سالم دگره‌ی نهفته ندارد',
      ],
      [
        ({ father, mother, daughters }) => father && mother && has(daughters, false),
        'پدر و مادری که هر دو بیماری نهفته دارند، دختر سالم ندارند',
      ],
    ],
  },
];

const isIll = (ill: boolean) => (ill ? 'بیمار' : 'سالم');
function childrenText(name: string, children: boolean[]): string[] {
  // The ill come first, and a count of zero is left out: [true, false, true] gives two ill and one
  // healthy.
  return [true, false].flatMap(ill => {
    const count = children.filter(each => each === ill).length;
    return count ? [`${fa(count)} ${name} ${isIll(ill)}`] : [];
  });
}

const someone = () => pick(0, 1) === 1;
const some = () => Array.from({ length: pick(0, 3) }, someone);

/** A family that leaves just one way of inheritance, or rules out just one. */
export function inheritanceInFamily(): Problem {
  for (;;) {
    const family: Family = { father: someone(), mother: someone(), sons: some(), daughters: some() };
    const found = ways.map(({ name, against }) => ({
      name,
      because: against.find(([isSo]) => isSo(family))?.[1],
    }));
    const [possible, excluded] = [found.filter(way => !way.because), found.filter(way => way.because)];
    const isOnlyOneLeft = possible.length === 1;
    // Four ways split one to three or three to one here, so there are three wrong choices in both
    // cases. An ill father, a healthy mother and one healthy daughter contradict only the X-linked
    // dominant way, so the question asks which pattern it is not. A childless family contradicts
    // none and is drawn again, which also keeps the list of children in the text from being empty.
    if (!isOnlyOneLeft && excluded.length !== 1) continue;
    const [answer, wrong] = isOnlyOneLeft ? [possible[0]!, excluded] : [excluded[0]!, possible];
    const children = [...childrenText('پسر', family.sons), ...childrenText('دختر', family.daughters)];
    const reasons = excluded.map(({ name, because }) => `${name} نیست، چون ${because}`);
    return {
      text: `در خانواده‌ای پدر ${isIll(family.father)} و مادر ${isIll(family.mother)} است و این فرزندان را دارند: ${children.join('، ')}. اگر جهش تازه‌ای در کار نباشد، بیماری ${isOnlyOneLeft ? 'کدام الگوی وراثت را دارد' : 'کدام الگوی وراثت را ندارد'}؟`,
      answer: answer.name,
      wrong: wrong.map(({ name }) => name),
      explanation: `${reasons.join('؛ ')}.`,
    };
  }
}
