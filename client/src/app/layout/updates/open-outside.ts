/** Opens an address outside the app. A window opened without an opener gives no handle, so a link does it. */
export function openOutside(address: string): boolean {
  if (!address) return false;
  try {
    const link = Object.assign(document.createElement('a'), {
      href: address,
      target: '_blank',
      rel: 'noopener noreferrer',
    });
    document.body.append(link);
    link.click();
    link.remove();
    return true;
  } catch {
    return false;
  }
}
