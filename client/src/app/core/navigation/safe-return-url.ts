/** Keeps a return address inside the app, and out of the sign-in area. */
export function safeReturnUrl(address: string | null | undefined, fallback = '/home'): string {
  if (!address?.startsWith('/') || address.startsWith('//') || address.includes('\\')) return fallback;
  const [path = ''] = address.split(/[?#]/);
  return path === '/auth' || path.startsWith('/auth/') ? fallback : address;
}
