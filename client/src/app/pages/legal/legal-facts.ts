import type { LegalDocKey } from '#app/legal/documents/legal-document';

/** For search engines and for cards of shared links. */
export const legalSeo: Record<LegalDocKey, { title: string; description: string }> = {
  terms: {
    title: 'قوانین و مقررات | کتاوو',
    description: 'قوانین و مقررات کتاوو: استفاده از خدمات، حساب کاربری، اتاق‌های مطالعه و دستیار تاویک.',
  },
  privacy: {
    title: 'حریم خصوصی | کتاوو',
    description:
      'سیاست حریم خصوصی کتاوو: چه اطلاعاتی جمع می‌شود، چگونه استفاده و محافظت می‌شود و شما چه حقوقی دارید.',
  },
  cookies: {
    title: 'کوکی‌ها | کتاوو',
    description: 'سیاست کوکی‌های کتاوو: انواع کوکی‌هایی که استفاده می‌شود و راه مدیریت آن‌ها.',
  },
};

/** One set for all three documents. */
export const legalFacts = {
  created: '۱۴۰۵/۰۷/۲۸',
  updated: '۱۴۰۵/۰۷/۲۸',
  version: '۱.۰',
  published: '۲۸ مهر ۱۴۰۵',
};
