/**
 * A script of the start page. On a slow line whatever comes along with the app makes it late. So of all that the
 * first screen needs only its code comes at once, and the font follows while the app starts.
 * Which screen that is it foresees as the guards will choose it.
 */
declare const START: [
  main: string,
  font: string,
  files: string[],
  screens: [path: string, seenBy: 'user' | 'visitor' | '', files: number[]][],
];

(([main, font, files, screens]) => {
  // The page's security policy allows no handlers in its tags.
  const styles = document.querySelector<HTMLLinkElement>('link[media=print]')!;
  const apply = () => (styles.media = 'all');
  if (styles.sheet) apply();
  else styles.onload = apply;

  const find = (path: string) => screens.find(([pattern]) => new RegExp(`^${pattern}$`).test(path))!;
  const user = localStorage.getItem('ketavo_user');
  const seen = localStorage.getItem('ketavo_onboarding_seen');
  let screen = find(location.pathname.slice(1));
  if (user && screen[1] === 'visitor') screen = find('home');
  if (!user && (screen[1] === 'user' || (seen && screen === find('welcome')))) {
    screen = find(seen ? 'auth/login' : 'welcome');
  }

  const addLink = (properties: Partial<HTMLLinkElement>) =>
    document.head.appendChild(Object.assign(document.createElement('link'), properties));
  const [link] = [main, ...screen[2].map(index => files[index]!)].map(href =>
    addLink({ rel: 'modulepreload', href }),
  );
  link!.onload = () => addLink({ rel: 'preload', as: 'font', href: font, crossOrigin: '' });
  // All others get these styles after the first screen, in case the colours are changed later.
  const { matches } = matchMedia('(forced-colors: active)');
  if (matches) addLink({ rel: 'stylesheet', href: 'forced-colors.css' });
})(START);
