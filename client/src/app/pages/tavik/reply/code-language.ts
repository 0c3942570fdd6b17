/**
 * Brings the short and alternative names that people write on a code fence to one name per
 * language, and lets other well-formed names through unchanged.
 */
const aliases = new Map([
  ['js', 'javascript'],
  ['mjs', 'javascript'],
  ['jsx', 'javascript'],
  ['ts', 'typescript'],
  ['tsx', 'typescript'],
  ['py', 'python'],
  ['python3', 'python'],
  ['sh', 'bash'],
  ['shell', 'bash'],
  ['zsh', 'bash'],
  ['console', 'bash'],
  ['html', 'markup'],
  ['xml', 'markup'],
  ['svg', 'markup'],
  ['htm', 'markup'],
  ['yml', 'yaml'],
  ['c++', 'cpp'],
  ['cc', 'cpp'],
  ['c#', 'csharp'],
  ['cs', 'csharp'],
  ['jsonc', 'json'],
  ['postgres', 'sql'],
  ['mysql', 'sql'],
]);

/** What the line that opens a block of code says of its language. */
export function codeLanguage(info: string | undefined): string | null {
  // Only the first word counts, in lower case: "TS demo" gives "ts" and then "typescript". An
  // empty line fails the pattern below and gives null.
  const word = (info ?? '').trim().split(/\s/, 1)[0]!.toLowerCase();
  return /^[a-z\d+#.-]{1,20}$/.test(word) ? (aliases.get(word) ?? word) : null;
}
