export type LegalDocKey = 'terms' | 'privacy' | 'cookies';

/** What stands in the running text and is known only when it is shown. */
export type LegalFillKey = 'supportPath' | 'supportEmail' | 'privacyEmail' | 'hosting';

/** The items of one paragraph follow one another with nothing between them: spaces are part of their texts. */
export type InlineItem = string | { strong: string } | { text: string; to: string } | { fill: LegalFillKey };

export type LegalBlock = { p: InlineItem[] } | { ul: InlineItem[][] };

export interface LegalClause {
  /** Unique in its document; links name it after the "#". */
  id: string;
  no: number;
  title: string;
  blocks: LegalBlock[];
}

export interface LegalDoc {
  key: LegalDocKey;
  path: string;
  heading: string;
  clauses: LegalClause[];
}

export const legalParagraph = (...p: InlineItem[]) => ({ p });
export const legalList = (...ul: InlineItem[][]) => ({ ul });
export const legalStrong = (strong: string) => ({ strong });
/** `to` is a path of the app, with or without a fragment, or an outside address. */
export const legalLink = (text: string, to: string) => ({ text, to });
export const legalFill = (fill: LegalFillKey) => ({ fill });

export function splitAtFragment(url: string): [path: string, fragment: string | null] {
  const hash = url.indexOf('#');
  return hash < 0 ? [url, null] : [url.slice(0, hash), url.slice(hash + 1) || null];
}
