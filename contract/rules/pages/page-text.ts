/** What a public page is called, in the browser's bar, by search engines and by whoever only sees a link to it. */
export interface PageText {
  /** Where it lives, from its first slash on. */
  path: string;
  title: string;
  description: string;
}
