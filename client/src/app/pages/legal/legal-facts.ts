/** One set for all three documents. */
export const legalFacts = {
  created: '۱۴۰۵/۰۷/۲۸',
  updated: '۱۴۰۵/۰۷/۲۸',
  version: '۱.۰',
  published: '۲۸ مهر ۱۴۰۵',
};
