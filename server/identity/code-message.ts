import type { CodePurpose } from '#contract/identity';

const INTRODUCTIONS: Record<CodePurpose, string> = {
  Login: 'کد ورود به کتاوو:',
  ResetPassword: 'کد تغییر رمز عبور کتاوو:',
};

/** By the last line browsers know the code and offer to fill it in, on this site only. */
export function codeMessage(code: string, purpose: CodePurpose, webUrl: string): string {
  return `${INTRODUCTIONS[purpose]} ${code}\nآن را به هیچ‌کس نگویید.\n\n@${new URL(webUrl).hostname} #${code}`;
}
