/** By level, from 0 to 4. */
export const passwordStrengthLabels = ['', 'ضعیف', 'متوسط', 'خوب', 'قوی'];

/** How hard a password is to guess, from 0 to 4. Says nothing about whether it is allowed. */
export function passwordStrength(password: string): number {
  const signs = [
    password.length >= 8,
    /[a-z]/i.test(password),
    /[0-9]/.test(password),
    password.length >= 12 || /[^a-z0-9]/i.test(password),
  ];
  return signs.filter(Boolean).length;
}

/** Whether somebody is typing with the Persian keyboard. */
export function hasPersianScript(text: string): boolean {
  return /[\u0600-\u06FF]/.test(text);
}
