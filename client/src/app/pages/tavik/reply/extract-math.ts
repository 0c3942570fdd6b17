/** A formula that was lifted out of a text, so that markdown leaves it alone. */
export interface MathPiece {
  tex: string;
  display: boolean;
  /** With its delimiters, as it stood there. */
  source: string;
}

const LONGEST_FORMULA = 2000;
const FENCE = /^ {0,3}(`{3,}|~{3,})/;

/** What stands for a formula: two signs that no text uses, and the formula's number in base 36 between them. */
export const MATH_PLACEHOLDER = /\uE000([\da-z]+)\uE001/g;
const placeholder = (index: number) => `\uE000${index.toString(36)}\uE001`;

/** Gives the formulas back to a text that shows them as they were written, such as code. */
export const restoreMath = (text: string, pieces: MathPiece[]) =>
  text.replace(MATH_PLACEHOLDER, (_, index: string) => pieces[parseInt(index, 36)]?.source ?? '');

/**
 * Puts a placeholder in the place of each formula. While the reply is still being written, `final` is false: then
 * the text ends before a formula that is not complete yet.
 */
export function extractMath(text: string, final: boolean): { text: string; pieces: MathPiece[] } {
  const pieces: MathPiece[] = [];
  /** Delimiters that don't come again, so that nobody looks for them twice. */
  const missing = new Set<string>();
  const find = (closer: string, from: number) => {
    if (missing.has(closer)) return -1;
    const at = text.indexOf(closer, from);
    if (at < 0) missing.add(closer);
    return at;
  };
  let output = '';
  let at = 0;
  /** The line in which no dollar closes a formula any more ends here. */
  let noDollarUntil = -1;

  const take = (start: number, bodyStart: number, bodyEnd: number, end: number, display: boolean) => {
    const body = text.slice(bodyStart, bodyEnd);
    const tex = body.trim();
    if (tex && tex.length <= LONGEST_FORMULA) {
      output += placeholder(pieces.length);
      pieces.push({ tex, display, source: text.slice(start, end) });
    } else output += body;
    at = end;
  };
  const copy = (end: number) => {
    output += text.slice(at, end);
    at = end;
  };

  while (at < text.length) {
    if (at === 0 || text[at - 1] === '\n') {
      const fence = FENCE.exec(text.slice(at, at + 200))?.[1];
      if (fence) {
        copy(endOfFence(text, at, fence));
        continue;
      }
    }
    const sign = text[at]!;
    if (sign === '`') {
      const run = /^`+/.exec(text.slice(at))![0];
      const closer = missing.has(run) ? -1 : findRun(text, run.length, at + run.length);
      if (closer < 0) missing.add(run);
      copy(closer < 0 ? at + run.length : closer + run.length);
    } else if (sign === '\\' && (text[at + 1] === '(' || text[at + 1] === '[')) {
      const display = text[at + 1] === '[';
      const closer = find(display ? '\\]' : '\\)', at + 2);
      if (closer >= 0) take(at, at + 2, closer, closer + 2, display);
      else if (final) copy(at + 2);
      else break;
    } else if (sign === '\\') {
      copy(at + 2);
    } else if (text.startsWith('$$', at)) {
      const closer = find('$$', at + 2);
      if (closer >= 0) take(at, at + 2, closer, closer + 2, true);
      else if (final) copy(at + 2);
      else break;
    } else if (sign === '$' && /^\S/.test(text.slice(at + 1, at + 2))) {
      const closer = at < noDollarUntil ? -1 : findDollar(text, at + 1);
      if (closer >= 0) {
        take(at, at + 1, closer, closer + 1, false);
        continue;
      }
      const lineEnd = text.indexOf('\n', at);
      noDollarUntil = lineEnd < 0 ? text.length : lineEnd;
      if (!final && lineEnd < 0 && !/\d/.test(text[at + 1]!)) break;
      copy(at + 1);
    } else {
      // Up to the next sign that means something, or to the next line, which may begin with a fence.
      const next = text.slice(at + 1).search(/[`\\$\n]/);
      if (next < 0) copy(text.length);
      else copy(at + 1 + next + (text[at + 1 + next] === '\n' ? 1 : 0));
    }
  }
  return { text: output, pieces };
}

/** Behind the line that closes the fence, or the end of the text. */
function endOfFence(text: string, start: number, fence: string): number {
  const closing = new RegExp(`^ {0,3}${fence[0]}{${fence.length},}[ \\t]*$`);
  let line = text.indexOf('\n', start) + 1;
  while (line > 0) {
    const end = text.indexOf('\n', line);
    if (closing.test(text.slice(line, end < 0 ? undefined : end))) return end < 0 ? text.length : end + 1;
    line = end + 1;
  }
  return text.length;
}

/** Where exactly so many backticks stand next. */
function findRun(text: string, length: number, from: number): number {
  let at = text.indexOf('`', from);
  while (at >= 0) {
    let end = at;
    while (text[end] === '`') end++;
    if (end - at === length) return at;
    at = text.indexOf('`', end);
  }
  return -1;
}

/** The dollar that closes a formula on the same line. Prices, with a number behind the sign, close none. */
function findDollar(text: string, from: number): number {
  for (let at = from; at < text.length && text[at] !== '\n'; at++) {
    if (text[at] === '\\') at++;
    else if (text[at] === '$' && /\S/.test(text[at - 1]!) && !/\d/.test(text[at + 1] ?? '')) return at;
  }
  return -1;
}
