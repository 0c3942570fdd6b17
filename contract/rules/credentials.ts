/** What a new password must fulfil, with the words of its checklist. It is judged and sent exactly as typed. */
const PASSWORD_RULES: [label: string, test: RegExp][] = [
  ['حداقل ۸ حرف یا عدد', /^[^]{8}/],
  ['حداقل یک حرف انگلیسی', /[a-z]/i],
  ['حداقل یک عدد انگلیسی', /[0-9]/],
];

export interface PasswordRule {
  label: string;
  ok: boolean;
}

export function passwordRules(password: string): PasswordRule[] {
  return PASSWORD_RULES.map(([label, test]) => ({ label, ok: test.test(password) }));
}

export function isPasswordValid(password: string): boolean {
  return passwordRules(password).every(({ ok }) => ok);
}

export function normalizeName(value: string | null | undefined): string {
  return (value ?? '').replace(/\s+/g, ' ').trim();
}

/** What is wrong with a first or last name, or an empty text. `label` is the name of its field. */
export function validateName(value: string | null | undefined, label: string, required: boolean): string {
  const name = normalizeName(value);
  if (!name) return required ? `${label} را وارد کنید.` : '';
  if (!/^[\p{L}\p{M}\u200c' .-]+$/u.test(name)) return `${label} فقط باید حرف داشته باشد.`;
  if (name.length < 2) return `${label} باید حداقل ۲ حرف باشد.`;
  return name.length > 50 ? `${label} نباید بیشتر از ۵۰ حرف باشد.` : '';
}
