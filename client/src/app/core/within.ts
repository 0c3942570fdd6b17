/** What the promise gives, or `otherwise` when it fails or takes longer. */
export function within<T, Otherwise>(
  promise: Promise<T>,
  ms: number,
  otherwise: Otherwise,
): Promise<T | Otherwise> {
  return new Promise(resolve => {
    const timer = setTimeout(() => resolve(otherwise), ms);
    void promise
      .catch(() => otherwise)
      .then(result => {
        clearTimeout(timer);
        resolve(result);
      });
  });
}
