/** The key's bytes, written as base64url. */
export function vapidKeyBytes(key: string): Uint8Array<ArrayBuffer> {
  const base64 = key.replace(/=+$/, '').replaceAll('-', '+').replaceAll('_', '/').padEnd(88, '=');
  return Uint8Array.from(atob(base64), letter => letter.charCodeAt(0));
}

/** Whether it is a point on the curve P-256. */
export function isValidVapidKey(key: string): boolean {
  if (!/^[\w-]{86,88}={0,2}$/.test(key)) return false;
  try {
    const bytes = vapidKeyBytes(key);
    return bytes.length === 65 && bytes[0] === 4;
  } catch {
    return false;
  }
}

/** The server says the key alone, or whether it has one. */
export function vapidKeyFromReply(data: unknown): string | null {
  if (typeof data === 'string') return data.trim() || null;
  const { enabled, publicKey } = (data ?? {}) as { enabled?: unknown; publicKey?: unknown };
  return (enabled === true && typeof publicKey === 'string' && publicKey.trim()) || null;
}

/** Messages for a subscription under another key would never arrive. */
export function subscriptionUsesKey(subscription: PushSubscription, key: string): boolean {
  const used = subscription.options?.applicationServerKey;
  if (!used) return true;
  const text = btoa(String.fromCharCode(...new Uint8Array(used)));
  return text.replace(/=+$/, '').replaceAll('+', '-').replaceAll('/', '_') === key.replace(/=+$/, '');
}
