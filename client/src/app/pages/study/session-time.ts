const two = (value: number) => String(value).padStart(2, '0');

function split(seconds: number) {
  return { h: Math.floor(seconds / 3600), m: Math.floor(seconds / 60) % 60, s: seconds % 60 };
}

/** 02:05, or 01:00:00 from an hour on */
export function clockText(seconds: number): string {
  const { h, m, s } = split(seconds);
  return (h ? [h, m, s] : [m, s]).map(two).join(':');
}

/** 1ساعت 5دقیقه, or 5 دقیقه */
export function lengthText(seconds: number): string {
  const { h, m } = split(seconds);
  return h ? `${h}ساعت ${m}دقیقه` : `${m} دقیقه`;
}
