/*
 * Follows a choice of looks from the setters, the system or the stored keys to the root element's
 * data attributes and CSS variables, and then to the preferences record and back. The system is a
 * stub, and the tests release each server answer by hand, so answers can come late, fail or belong
 * to an earlier session. Storage is emptied before each test but not between two starts inside
 * one, which is how a restart is played.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { pause, reza, sara, sessionOf, startApp } from '../session/testing/session-fixture';
import { AppearanceService } from './appearance-service';
import { colorThemes } from './color-themes';
import { sceneThemes } from './scene-themes';
import './themes';

const PREFERENCES = '/identity/preferences';
/**
 * Differs from the defaults in all four fields (ketavo, light, 100, false), so a field taken over
 * can be told from one left alone.
 */
const elsewhere = { themeId: 'moss', themeMode: 'dark', fontScale: 115, reduceMotion: true };
const root = document.documentElement;

/** The system's wishes, which may change. */
const system = { dark: false, calm: false, changed: vi.fn<(event: { matches: boolean }) => void>() };

/**
 * Whatever the service should find in storage or in the system's wishes has to be prepared before
 * this call.
 */
function start() {
  const app = startApp();
  return { ...app, appearance: TestBed.inject(AppearanceService) };
}

beforeEach(() => {
  localStorage.clear();
  Object.assign(system, { dark: false, calm: false });
  // The match is worked out once, when the query is made. A later change has to be told through
  // system.changed, which holds the listener registered last.
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches: query.includes('dark') ? system.dark : system.calm,
    addEventListener: (_: string, listener: typeof system.changed) => (system.changed = listener),
  }));
});
afterEach(() => vi.unstubAllGlobals());

describe('the page', () => {
  it('wears the chosen theme, mode, text size and calm', () => {
    document.head.innerHTML = '<meta name="theme-color" content="#2563EB">';
    const { appearance } = start();
    expect(root.dataset).toMatchObject({ theme: 'ketavo', mode: 'light', scene: 'off', motion: 'full' });

    appearance.setTheme('ember');
    appearance.setMode('dark');
    appearance.setFontScale(84.6);
    appearance.setReduceMotion(true);
    expect(root.dataset).toMatchObject({ theme: 'ember', mode: 'dark', scene: 'off', motion: 'reduced' });
    expect(root.style.getPropertyValue('--color-primary')).toBe('#FB923C');
    expect(root.style.getPropertyValue('--font-scale')).toBe('0.85');
    expect(document.querySelector('meta')?.content).toBe('#1A120C');

    // A scene theme shows as dark even though light was chosen just before.
    appearance.setMode('light');
    appearance.setTheme('deep-ocean');
    expect(root.dataset).toMatchObject({ theme: 'deep-ocean', mode: 'dark', scene: 'on' });
    expect(root.style.getPropertyValue('--scene-backdrop')).toContain('gradient');

    appearance.setTheme('no such theme');
    expect(appearance.themeId()).toBe('deep-ocean');
    appearance.resetToDefaults();
    expect(root.dataset).toMatchObject({ theme: 'ketavo', mode: 'light', scene: 'off', motion: 'full' });
    expect(root.style.getPropertyValue('--scene-backdrop')).toBe('');
  });

  it('follows the system at once, if that is wanted', () => {
    const { appearance } = start();
    // The default mode is light, so this event shows nothing yet, but it must be remembered:
    // system.dark is still false, and the dark expected below can come from the event alone.
    system.changed({ matches: true });
    expect(root.dataset['mode']).toBe('light');
    appearance.setMode('system');
    expect(root.dataset['mode']).toBe('dark');
    system.changed({ matches: false });
    expect(root.dataset['mode']).toBe('light');
  });

  it.each([
    [{}, { themeId: 'ketavo', mode: 'light', fontScale: 100, reduceMotion: true }],
    [
      { ketavo_font_scale: 'abc', ketavo_reduce_motion: '0' },
      { fontScale: 100, reduceMotion: false },
    ],
    [
      { ketavo_theme: 'gone', ketavo_theme_mode: 'dark', ketavo_font_scale: '140' },
      { mode: 'dark', fontScale: 140 },
    ],
  ])('starts from what the device kept: %o', (kept, expected) => {
    // The system asks for calm in each row: with nothing kept that turns reduceMotion on, while a
    // kept '0' overrules it. An unreadable size falls back to 100 and an unknown theme to ketavo,
    // without spoiling the other keys.
    system.calm = true;
    for (const [key, value] of Object.entries(kept)) localStorage.setItem(key, String(value));
    const { appearance } = start();
    const { themeId, mode, fontScale, reduceMotion } = appearance;
    const found = { themeId: themeId(), mode: mode(), fontScale: fontScale(), reduceMotion: reduceMotion() };
    expect(found).toMatchObject(expected);
    expect(root.dataset['theme']).toBe('ketavo');
  });
});

describe('the record of the user', () => {
  it('keeps what another tab has chosen', async () => {
    const app = start();
    await app.begin();
    localStorage.setItem('ketavo_theme', 'moss');
    localStorage.setItem('ketavo_theme_mode', 'dark');
    // Browsers send this event to the other tabs and not to the one that wrote, so the test sends
    // it itself, after the keys are in place.
    dispatchEvent(new StorageEvent('storage', { key: 'ketavo_looks' }));
    expect(root.dataset).toMatchObject({ theme: 'moss', mode: 'dark' });
    app.appearance.setFontScale(115);
    const { request } = await app.next(PREFERENCES);
    expect(request.body).toMatchObject({ themeId: 'moss', themeMode: 'dark', fontScale: 115 });
  });

  it('gets one request at a time, and then the newest choice', async () => {
    const app = start();
    await app.begin();
    // Ten choices, from 85 to 130. The first is sent, the eight between are skipped, and 130
    // follows once the first is answered.
    for (let percent = 85; percent <= 130; percent += 5) app.appearance.setFontScale(percent);

    const first = await app.next(PREFERENCES);
    expect(first.request.body).toMatchObject({ fontScale: 85 });
    await pause();
    expect(app.asked(PREFERENCES)).toBe(0);
    first.flush({ success: true });
    const last = await app.next(PREFERENCES);
    expect(last.request.body).toEqual({
      themeId: 'ketavo',
      themeMode: 'light',
      fontScale: 130,
      reduceMotion: false,
    });
    last.flush({ success: true, data: last.request.body as object });
    await pause();
    expect(app.asked(PREFERENCES)).toBe(0);
  });

  it('is taken over, and leaves a device alone whose user never chose', async () => {
    const app = start();
    app.appearance.setTheme('sakura');
    await app.begin();
    app.appearance.loadFromServer().subscribe();
    // A null record means that the user never chose, so the device's own theme stays.
    await app.answer(PREFERENCES, null);
    expect(app.appearance.themeId()).toBe('sakura');

    app.appearance.loadFromServer().subscribe();
    await app.answer(PREFERENCES, elsewhere);
    expect(root.dataset).toMatchObject({ theme: 'moss', mode: 'dark', motion: 'reduced' });
    expect(localStorage.getItem('ketavo_font_scale')).toBe('115');
  });

  it('does not undo a choice made while it was on its way', async () => {
    const app = start();
    await app.begin();
    app.appearance.loadFromServer().subscribe();
    const late = await app.next(PREFERENCES);
    // The open answer holds moss, so taking it over whole would undo this choice.
    app.appearance.setTheme('cobalt');
    late.flush({ success: true, data: elsewhere });
    expect(app.appearance.themeId()).toBe('cobalt');
  });

  it('learns after a restart of a choice that never arrived, and of nothing else', async () => {
    const before = start();
    await before.begin();
    before.appearance.setFontScale(130);
    await before.fail(PREFERENCES);

    const app = start();
    await app.begin();
    app.appearance.loadFromServer().subscribe();
    const requests = await vi.waitFor(() => {
      const found = app.match(app.at(PREFERENCES));
      expect(found).toHaveLength(2);
      return found;
    });
    const saved = requests.find(({ request }) => request.method === 'PUT')!;
    expect(saved.request.body).toMatchObject({ fontScale: 130 });
    // The header names the one field changed on this device, so that its default theme and mode do
    // not count as edits.
    expect(saved.request.headers.get('x-edited-fields')).toBe('fontScale');
    for (const request of requests) {
      // The answers disagree on the size: 115 from the load, 130 from the save. The unsent 130
      // must stand, while moss is taken over.
      const data = request === saved ? { ...elsewhere, fontScale: 130 } : elsewhere;
      request.flush({ success: true, data });
    }
    expect([app.appearance.fontScale(), app.appearance.themeId()]).toEqual([130, 'moss']);
  });

  it('never reaches the next user of the device', async () => {
    const app = start();
    await app.begin(sara);
    app.appearance.loadFromServer().subscribe();
    const ofSara = await app.next(PREFERENCES);
    app.appearance.setTheme('cobalt');
    // The failed save leaves a choice still to be sent. It belongs to the first user and must not
    // go out under the next one's session.
    await app.fail(PREFERENCES);
    void app.session.logout();
    app.session.login('09120000000', 'correct horse 1').subscribe();
    await app.answer('/identity/login', sessionOf(reza));

    app.appearance.loadFromServer().subscribe();
    const ofReza = await app.next(PREFERENCES); // and no other request beside it
    expect(ofReza.request.method).toBe('GET');
    ofReza.flush({ success: true, data: elsewhere });
    // Flushing a cancelled test request throws, hence the check. If it is still open, its late
    // ember must not replace moss.
    if (!ofSara.cancelled) ofSara.flush({ success: true, data: { ...elsewhere, themeId: 'ember' } });
    expect(app.appearance.themeId()).toBe('moss');
  });

  it('is left alone by a save that is answered after the sign-out', async () => {
    const app = start();
    await app.begin();
    app.appearance.setTheme('cobalt');
    const saved = await app.next(PREFERENCES);
    void app.session.logout();
    // There is no check for a cancelled request here, so the save must also outlive the sign-out,
    // or this flush would throw.
    saved.flush({ success: true, data: elsewhere });
    expect(app.appearance.themeId()).toBe('cobalt');
  });
});

test('there are twelve colour and six scene themes, each complete', () => {
  expect([colorThemes.length, sceneThemes.length]).toEqual([12, 6]);
  for (const { light, dark } of [...colorThemes, ...sceneThemes]) {
    for (const color of [...Object.values(light), ...Object.values(dark)]) {
      // Hex digits must be upper case and rgba has no spaces: #FB923C passes, #fb923c does not.
      expect(color).toMatch(/^(#[\dA-F]{6}|rgba\([\d.,]+\))$/);
    }
  }
});
