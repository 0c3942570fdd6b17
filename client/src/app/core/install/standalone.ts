/** Whether the page runs as an installed app, without the browser around it. */
export function isStandalone(): boolean {
  const { standalone } = navigator as { standalone?: boolean }; // Safari's own word for it
  return standalone === true || (window.matchMedia?.('(display-mode: standalone)').matches ?? false);
}
