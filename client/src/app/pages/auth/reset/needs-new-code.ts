const withoutHalfSpaces = (text: string) => text.replaceAll('\u200c', '');
const SIGNS = ['منقضی', 'تلاش‌های ناموفق'].map(withoutHalfSpaces);

/** Whether the server says that the code has expired, or was guessed at too often. */
export function needsNewCode(sentence: string): boolean {
  const plain = withoutHalfSpaces(sentence);
  return SIGNS.some(sign => plain.includes(sign));
}
