/** Runs the work while no other tab runs work of the same name. Without such locks it runs at once. */
export async function withTabLock<T>(name: string, work: () => Promise<T>): Promise<T> {
  if (!('locks' in navigator)) return work();
  let begun: Promise<T> | undefined;
  try {
    return await navigator.locks.request(name, () => (begun = work()));
  } catch {
    return begun ?? work(); // the browser refuses the lock itself
  }
}
