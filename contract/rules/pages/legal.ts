/*
 * Holds the address, title and description of the three legal pages.
 */
import type { PageText } from './page-text';

/**
 * `satisfies` checks each entry against `PageText` yet keeps the three keys, so a misspelt page
 * name fails to compile.
 */
export const legalPages = {
  terms: {
    path: '/terms',
    title: 'قوانین و مقررات | کتاوو',
    description: 'قوانین و مقررات کتاوو: استفاده از خدمات، حساب کاربری، اتاق‌های مطالعه و دستیار تاویک.',
  },
  privacy: {
    path: '/privacy',
    title: 'حریم خصوصی | کتاوو',
    description:
      'سیاست حریم خصوصی کتاوو: چه اطلاعاتی جمع می‌شود، چگونه استفاده و محافظت می‌شود و شما چه حقوقی دارید.',
  },
  cookies: {
    path: '/cookies',
    title: 'کوکی‌ها | کتاوو',
    description: 'سیاست کوکی‌های کتاوو: انواع کوکی‌هایی که استفاده می‌شود و راه مدیریت آن‌ها.',
  },
} satisfies Record<string, PageText>;
