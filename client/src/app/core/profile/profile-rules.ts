import { foldPersianText } from '#contract/rules/persian-text';
import { handlePattern } from '#contract/rules/username';

interface Addressed {
  handle?: string | null;
  username?: string | null;
}

export function normaliseUsernameInput(text: string | null | undefined): string {
  return foldPersianText(text ?? '')
    .trim()
    .replace(/^@+/, '')
    .trim();
}

/** What leads to the user's public profile, if anything does. */
export function profileHandleOf({ handle, username }: Addressed): string | null {
  const name = (handle ?? username ?? '').trim();
  return handlePattern.test(name) ? name : null;
}

/** `webUrl` as in the environment. */
export function publicProfileUrl(user: Addressed, webUrl: string): string | null {
  const handle = profileHandleOf(user);
  const base = webUrl.trim().replace(/\/+$/, '');
  return handle && /^https?:\/\//i.test(base) ? `${base}/u/${encodeURIComponent(handle)}` : null;
}

/** What goes along with the link of a profile: one's own, or somebody else's. */
export function profileShareText(name: string | null | undefined, own = true): string {
  const whole = (name ?? '').replace(/\s+/g, ' ').trim();
  const short = [...whole].slice(0, 60).join(''); // half an emoji could not be sent
  if (own) return `پروفایل ${short || 'من'} در کتاوو؛ بیا با هم درس بخوانیم`;
  return short ? `پروفایل ${short} در کتاوو` : 'یک پروفایل در کتاوو';
}
