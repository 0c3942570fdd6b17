import { legalLink, type InlineItem } from '../documents/legal-document';

/** What binds the reader to a legal document. Going on is the consent; nothing is recorded. */
export const consentLines = {
  register: accept('با ثبت‌نام، «'),
  login: accept('با ورود، «'),
  tavik: [
    'پاسخ‌های دستیار تاویک با هوش مصنوعی تولید می‌شوند و ',
    legalLink('ممکن است اشتباه باشند', '/terms#tavik-ai'),
    '. اطلاعات شخصی خود را در پیام‌ها وارد نکنید.',
  ],
  voice: [
    'در صدای اتاق محترمانه صحبت کنید. ',
    legalLink('ضبط صدای دیگران ممنوع است', '/terms#voice'),
    ' و تخلف را می‌توانید گزارش دهید.',
  ],
} satisfies Record<string, InlineItem[]>;

function accept(start: string): InlineItem[] {
  return [
    start,
    legalLink('قوانین', '/terms'),
    '» و «',
    legalLink('حریم خصوصی', '/privacy'),
    '» کتاوو را می‌پذیرم.',
  ];
}
