/** 24 CSS colours, each written to the page as the custom property beside it. */
export const themeCssVariables = {
  primary: '--color-primary',
  primaryDark: '--color-primary-dark',
  primaryTint: '--color-primary-tint',
  primaryTint2: '--color-primary-tint-2',
  primarySoft: '--color-primary-soft',
  accent: '--color-accent',
  bg: '--color-bg',
  surface: '--color-surface',
  surfaceRaised: '--color-surface-raised',
  subtle: '--color-subtle',
  subtle2: '--color-subtle-2',
  border: '--color-border',
  borderStrong: '--color-border-strong',
  text: '--color-text',
  text2: '--color-text-2',
  textSoft: '--color-text-soft',
  textMuted: '--color-text-muted',
  textDim: '--color-text-dim',
  onPrimary: '--color-on-primary',
  chrome: '--color-chrome',
  chromeText: '--color-chrome-text',
  chromeMuted: '--color-chrome-muted',
  chromeBorder: '--color-chrome-border',
  chromeActive: '--color-chrome-active',
} as const;
/**
 * Derived from the map above, so a new entry there becomes a required colour here, and `toLook`
 * writes it to the page without a change.
 */
export type ThemePalette = Record<keyof typeof themeCssVariables, string>;

export type Brand = Pick<
  ThemePalette,
  'primary' | 'primaryDark' | 'primaryTint' | 'primaryTint2' | 'primarySoft' | 'accent'
>;
/**
 * Whatever isn't a brand colour lands here. A variable added to the map must therefore be given in
 * both sets of neutrals, or they don't compile.
 */
export type Neutrals = Omit<ThemePalette, keyof Brand>;

/** What all colour themes share. */
export const lightNeutrals: Neutrals = {
  bg: '#F8FAFC',
  surface: '#FFFFFF',
  surfaceRaised: '#FFFFFF',
  subtle: '#F8FAFC',
  subtle2: '#F1F5F9',
  border: '#E2E8F0',
  borderStrong: '#CBD5E1',
  text: '#0F172A',
  text2: '#1E293B',
  textSoft: '#475569',
  textMuted: '#64748B',
  textDim: '#94A3B8',
  onPrimary: '#FFFFFF',
  chrome: '#FFFFFF',
  chromeText: '#0F172A',
  chromeMuted: '#64748B',
  chromeBorder: '#E2E8F0',
  chromeActive: '#F1F5F9',
};

/**
 * The base of every dark palette, those of scenes included. Colour themes may replace the three
 * frame colours, scenes replace all the surfaces and lines, so a change to the text colours here
 * shows in all of them.
 */
export const darkNeutrals: Neutrals = {
  bg: '#0B0F17',
  surface: '#141A24',
  surfaceRaised: '#1A2130',
  subtle: '#161D28',
  subtle2: '#1E2634',
  border: '#273040',
  borderStrong: '#38445A',
  text: '#E8EDF5',
  text2: '#D3DBE6',
  textSoft: '#AFBACB',
  textMuted: '#8B97A8',
  textDim: '#6B7688',
  onPrimary: '#0B1020',
  chrome: '#111721',
  chromeText: '#E8EDF5',
  chromeMuted: '#8B97A8',
  chromeBorder: '#222B3A',
  chromeActive: '#1D2534',
};

/** Primary, its dark form, two tints, the soft form, accent. */
export function toBrand(colors: string): Brand {
  // Read by position and split at single spaces. A doubled space would yield an empty entry and
  // move the rest along by one: the soft form would end up as the accent, and the real accent
  // would be dropped. A colour that is missing becomes an empty string, which the compiler doesn't
  // notice and which leaves its property unset on the page.
  const [primary = '', primaryDark = '', primaryTint = '', primaryTint2 = '', primarySoft = '', accent = ''] =
    colors.split(' ');
  return { primary, primaryDark, primaryTint, primaryTint2, primarySoft, accent };
}
