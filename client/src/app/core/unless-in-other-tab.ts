/** Runs the work, unless another tab runs work of the same name. Without locks between tabs it runs in each. */
export async function unlessInOtherTab(name: string, work: () => Promise<unknown>) {
  if (!('locks' in navigator)) return void (await work());
  await navigator.locks.request(name, { ifAvailable: true }, lock => lock && work());
}
