import { toPersianDigits } from '#contract/rules/digits';

/** When the coach opens. */
const coachLaunchAt = Date.parse('2026-09-12T08:00:00+03:30');

/** The time left in short and in full, or null once the moment has come. */
export function launchCountdown(now: number): { short: string; full: string } | null {
  const left = coachLaunchAt - now;
  if (left <= 0) return null;
  const minutes = Math.floor(left / 60_000);
  const [days, hours, rest] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24, minutes % 60];
  const short = days ? `${days} روز و ${hours} ساعت` : `${hours} ساعت و ${rest} دقیقه`;
  return {
    short: toPersianDigits(short),
    full: toPersianDigits(`${days} روز، ${hours} ساعت و ${rest} دقیقه`),
  };
}
