/** What the app's services find in any page, for runs without one. To be imported before them. */
const page = new EventTarget();
Object.assign(globalThis, {
  window: globalThis,
  document: Object.assign(new EventTarget(), { visibilityState: 'visible', hidden: false }),
  location: { origin: 'http://localhost' },
  addEventListener: page.addEventListener.bind(page),
  removeEventListener: page.removeEventListener.bind(page),
  ...{ API_URL: '', WEB_URL: '', ANALYTICS_PROJECT: '', ANALYTICS_SCRIPT: '', BUILD_INFO: '{}' },
});
Object.defineProperty(globalThis, 'navigator', { value: { onLine: true }, configurable: true });
