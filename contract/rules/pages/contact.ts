/*
 * Holds the address, title and description of the public contact page.
 */
import type { PageText } from './page-text';

export const contactPage: PageText = {
  path: '/contact',
  title: 'تماس با ما | کتاوو',
  description: 'راه‌های ارتباط با کتاوو: پست الکترونیکی، تلفن، کد پستی، نشانی رسمی و شبکه‌های اجتماعی.',
};
