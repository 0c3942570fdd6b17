import { clockText } from '#contract/rules/digits';

function split(seconds: number) {
  return { h: Math.floor(seconds / 3600), m: Math.floor(seconds / 60) % 60, s: seconds % 60 };
}

/** 02:05, or 01:00:00 from an hour on */
export function stopwatchText(seconds: number): string {
  const { h, m, s } = split(seconds);
  return h ? clockText(h, m, s) : clockText(m, s);
}

/** 1ساعت 5دقیقه, or 5 دقیقه */
export function lengthText(seconds: number): string {
  const { h, m } = split(seconds);
  return h ? `${h}ساعت ${m}دقیقه` : `${m} دقیقه`;
}
