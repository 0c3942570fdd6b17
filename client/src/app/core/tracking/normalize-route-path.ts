const ID = /^(\d+|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})$/i;

/** An address without what tells one user or room from another: /rooms/42/voice?title=… is /rooms/:id/voice */
export function normalizeRoutePath(address: string): string {
  const [path = ''] = address.split(/[?#]/, 1);
  return withoutIds(path) || '/';
}

export function withoutIds(path: string): string {
  return path
    .split('/')
    .map(segment => segment.replace(ID, ':id'))
    .join('/');
}
