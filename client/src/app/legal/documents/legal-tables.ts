import type { LegalDocKey } from './legal-document';

/** What is known of the documents without loading their texts. */
export const legalDocKeys: LegalDocKey[] = ['terms', 'privacy', 'cookies'];

export const legalTitles: Record<LegalDocKey, string> = {
  terms: 'قوانین و مقررات',
  privacy: 'حریم خصوصی',
  cookies: 'کوکی‌ها',
};

export const legalPaths: Record<LegalDocKey, string> = {
  terms: '/terms',
  privacy: '/privacy',
  cookies: '/cookies',
};
