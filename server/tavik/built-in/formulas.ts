import { fromLatinLetters } from './latin-letters';
import { type FormulaTheme, schoolFormulas, type SchoolFormula } from './school-formulas';
import type { Question } from './question';
import { fold, holds, nameIn } from './spoken-text';
import { unitsOf } from './units';
import { bullets, paragraphs } from './words';

/** Questions are read in Persian letters. */
const finderOf = (name: string) => nameIn(fromLatinLetters(name.toLowerCase()));
const formulas = schoolFormulas.map(of => ({ of, finders: of.names.map(finderOf) }));
const quantities = unitsOf.map(of => ({ of, finders: [finderOf(of.name)] }));
const themes = [...new Set(schoolFormulas.map(({ theme }) => theme))].map(theme => ({
  theme,
  finders: theme.names.map(nameIn),
}));

/** What may follow the name of a formula. Any other word asks for another one: "انرژی پتانسیل خازن" */
const mayFollow =
  /^(?: (?:چی\S*|چه|رو|را|و|یا|از|در|تو|برا\S*|واس\S*|با|به|اس|تبدیل|بگو|بگی\S*|بنویس\S*|بده|بدی|کن|کو|کدوم\S*|لطفا|می|می[شخدک]\S*|بشه|شد|یادم|یاد|چند\S*|هست|است|بود\S*|داری|بلدی|کجا\S*|چطور\S*|چجوری|معنی|یعنی|رابطه|فرمول\S*|فرق\S*|برابر|مساوی|بر ?حسب|درجه|سریع|زود|همون|معادله|بین|میان|این|\d)(?: |$)|$)/;

const words = schoolFormulas.flatMap(formula =>
  formula.names.map(name => {
    const parts = fold(fromLatinLetters(name.toLowerCase()))
      .replace(/^فرمول /, '')
      .split(' ');
    return {
      formula,
      parts: parts.map(part => ({ tells: !mayFollow.test(` ${part}`), find: nameIn(part) })),
    };
  }),
);
/** What a word of a formula's name says for it, and what both questions are about. */
const [NEW, KNOWN, MISSING, SAME_THEME] = [2, 1, -1.5, 1.5];

/**
 * The formulas whose names have most of a question and of that before it: after "محیط دایره", "مساحتش" is its area, and
 * after "مشتق سینوس", "کسینوس" is a derivative, too.
 */
export function closestFormulas(folded: string, earlier = ''): SchoolFormula[] {
  const theme = namedIn(formulas, earlier)[0]?.theme;
  const fits = words.map(({ formula, parts }) => {
    const fit = parts.map(({ find }) => (find(earlier) ? KNOWN : find(folded) ? NEW : MISSING));
    const isNew = parts.some(({ tells }, i) => tells && fit[i] === NEW);
    const sum = fit.reduce((all, each) => all + each, formula.theme === theme ? SAME_THEME : 0);
    return { formula, fit: isNew ? sum : 0 };
  });
  const best = Math.max(earlier ? 1 : 0.5, ...fits.map(({ fit }) => fit));
  return [...new Set(fits.filter(({ fit }) => fit === best).map(({ formula }) => formula))];
}

export const otherNamesOf = (name: string) =>
  schoolFormulas.find(formula => formula.name === name)!.names.slice(1);

/** Those whose names a text holds. The longest name wins: "خازن" is part of "انرژی خازن". */
function namedIn<Thing>(things: { of: Thing; finders: ReturnType<typeof nameIn>[] }[], folded: string) {
  const text = folded.replace(/ ی(?= )/g, ''); // "قضیه‌ی کسینوس‌ها"
  const places = things.flatMap(({ of, finders }) =>
    finders.flatMap(find => {
      const place = find(text);
      return place && mayFollow.test(text.slice(place.to)) ? [{ of, ...place }] : [];
    }),
  );
  const isInLonger = ({ from, to }: (typeof places)[number]) =>
    places.some(other => other.from <= from && other.to >= to && other.to - other.from > to - from);
  const longest = places.filter(place => !isInLonger(place)).sort((one, other) => one.from - other.from);
  return [...new Set(longest.map(({ of }) => of))];
}

export const formulasIn = ({ folded }: Pick<Question, 'folded'>) => namedIn(formulas, folded);

/** Of the quantities that are named, or else of those in the formula. */
function units(folded: string, [formula]: SchoolFormula[]): string[] {
  const named = namedIn(quantities, folded);
  const inFormula = (formula?.legend ?? '').split('، ').flatMap(part => {
    const [, name] = part.split(' = ');
    return name ? namedIn(quantities, fold(name)) : [];
  });
  return (named.length ? named : inFormula).map(({ name, unit }) => `واحد ${name}: **${unit}**`);
}

/** The last that a question names: "اتحادای مثلثاتی" */
function themeIn(folded: string): FormulaTheme | undefined {
  const places = themes.flatMap(({ theme, finders }) =>
    finders.flatMap(find => {
      const place = find(folded);
      return place ? [{ theme, ...place }] : [];
    }),
  );
  return places.sort((one, other) => other.to - one.to || one.from - other.from)[0]?.theme;
}

const themesOf = (subject: string) => themes.filter(({ theme }) => theme.subject === subject);
const titles = (subject: string) =>
  themesOf(subject)
    .map(({ theme }) => theme.names[0]!)
    .join('، ');
const subjects = [...new Set(themes.map(({ theme }) => theme.subject))];
const allThemes = paragraphs(
  bullets(subjects.map(subject => `**${subject}:** ${titles(subject)}`)),
  'نام فرمول یا موضوعش را بنویس، مثلاً «فرمول‌های حرکت».',
);

/**
 * What the letters of a formula mean. Each stands for itself, or Latin letters would swap their places, and the first
 * word is a Persian one, or the line would run from the left.
 */
export const legend = (description: string) =>
  description &&
  (/^[\p{Script=Latin}\p{Script=Greek}]/u.test(description) ? 'نمادها: ' : '') +
    description
      .split('، ')
      .map(part => `\u2067${part}\u2069`)
      .join('، ');

const write = (asked: readonly SchoolFormula[]) =>
  asked
    .slice(0, 4)
    .map(formula => paragraphs(`**${formula.name}**`, `$$${formula.tex}$$`, legend(formula.legend)));

const writeTheme = ({ names }: FormulaTheme, asked: readonly SchoolFormula[]) =>
  paragraphs(`**${names[0]!}**`, bullets(asked.map(({ name, tex }) => `${name}: $${tex}$`)));

/** "فرمولای حرکت", "اتحادا رو بگو" */
const asksForMany =
  /(?:^| )(?:(?:فرمول|اتحاد)(?:ا|ای|ارو|اشو?)|(?:فرمول|رابطه|قانون|اتحاد) ?های?ی?|همه|همشو?)(?: |$)/;
export const asksForUnit = holds('واحد', 'یکا');

export function formulaAnswer(question: Question): string {
  const { folded } = question;
  const asked = formulasIn(question);
  const said = asksForUnit(folded) && units(folded, asked);
  if (said && said.length) {
    const asksForBoth = /فرمول.* (?:واحد|یکا)/.test(folded); // "فرمولش چیه واحدش چیه"
    return paragraphs(...(asksForBoth ? write(asked) : []), ...said);
  }
  const theme = asksForMany.test(folded) || !asked.length ? themeIn(folded) : undefined;
  if (theme) {
    return writeTheme(
      theme,
      schoolFormulas.filter(formula => formula.theme === theme),
    );
  }
  if (asked.length) return paragraphs(...write(asked));
  const subject = subjects.find(name => name === question.subject);
  if (asksForMany.test(folded)) {
    return paragraphs('از این موضوع‌ها فرمول بلدم:', subject ? titles(subject) : allThemes);
  }
  const namesFormula = /(?:^| )(?:فرمول|قانون|رابطه|واحد|یکا)/.test(folded);
  const near = namesFormula ? closestFormulas(folded) : [];
  if (near.length) return paragraphs('نزدیک‌ترین فرمول‌هایی که دارم:', ...write(near));
  return paragraphs(
    namesFormula
      ? 'این فرمول را ندارم. از این موضوع‌ها بلدم:'
      : 'این را کتاب درسی و معلمت بهتر توضیح می‌دهند. من فقط فرمول بلدم، از این موضوع‌ها:',
    allThemes,
  );
}
