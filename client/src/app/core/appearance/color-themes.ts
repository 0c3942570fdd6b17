/*
 * Lists the themes of the plain colour kind: the default one first, then one for each entry of the
 * table below. An entry holds only its own hues as strings of hex colours, and `toColorTheme` lays
 * these over the shared light and dark neutrals. The whole list is built once, when the module
 * loads.
 */
import type { AppTheme } from './app-theme';
import { type ColorThemeSource, toColorTheme } from './color-theme';
import { defaultTheme } from './known-themes';

/**
 * In `light` and `dark` the order of the six colours counts, as `toBrand` reads them by position;
 * `chrome` is read the same way as surface, line and chosen item. The swatch takes the first and
 * last of `light`, so nocturne shows #7C3AED to #C084FC in either mode. Slate has no `chrome` and
 * keeps that of the dark neutrals. An `id` is stored on devices, and one that no theme has any
 * more falls back to the default theme.
 */
const sources: ColorThemeSource[] = [
  {
    id: 'nocturne',
    name: 'شبانه',
    tagline: 'بنفش عمیق نیمه‌شب',
    light: '#7C3AED #6D28D9 #F5F3FF #EDE9FE #DDD6FE #C084FC',
    dark: '#A78BFA #8B5CF6 #211A3D #2C2352 #453882 #D8B4FE',
    chrome: '#140F26 #251C43 #221A3C',
  },
  {
    id: 'evergreen',
    name: 'همیشه‌سبز',
    tagline: 'سبز آرام جنگل',
    light: '#0D9488 #0F766E #F0FDFA #CCFBF1 #99F6E4 #22C55E',
    dark: '#2DD4BF #14B8A6 #0D2A28 #123A36 #1D5B54 #4ADE80',
    chrome: '#0C1917 #17302C #142825',
  },
  {
    id: 'ember',
    name: 'اخگر',
    tagline: 'نارنجی گرم آتش',
    light: '#EA580C #C2410C #FFF7ED #FFEDD5 #FED7AA #F59E0B',
    dark: '#FB923C #F97316 #2E1A0C #402410 #6B3D19 #FBBF24',
    chrome: '#1A120C #2E2015 #271A12',
  },
  {
    id: 'sakura',
    name: 'شکوفه',
    tagline: 'صورتی لطیف بهار',
    light: '#DB2777 #BE185D #FDF2F8 #FCE7F3 #FBCFE8 #F472B6',
    dark: '#F472B6 #EC4899 #33122A #46193A #6E2A5B #FBCFE8',
    chrome: '#1B0F17 #301A28 #291624',
  },
  {
    id: 'cobalt',
    name: 'کبالت',
    tagline: 'آبی سرد و شفاف',
    light: '#0891B2 #0E7490 #ECFEFF #CFFAFE #A5F3FC #38BDF8',
    dark: '#22D3EE #06B6D4 #0B2833 #0F3644 #175769 #7DD3FC',
    chrome: '#0A1820 #152C38 #122631',
  },
  {
    id: 'saffron',
    name: 'زعفران',
    tagline: 'طلایی گرم ایرانی',
    light: '#B45309 #92400E #FFFBEB #FEF3C7 #FDE68A #F59E0B',
    dark: '#FBBF24 #F59E0B #2C1F08 #3E2C0B #674913 #FCD34D',
    chrome: '#181206 #2B2010 #241B0D',
  },
  {
    id: 'crimson',
    name: 'شنگرف',
    tagline: 'قرمز جسور',
    light: '#DC2626 #B91C1C #FEF2F2 #FEE2E2 #FECACA #F87171',
    dark: '#F87171 #EF4444 #331313 #471A1A #722B2B #FCA5A5',
    chrome: '#1A0F0F #2E1B1B #271717',
  },
  {
    id: 'indigo',
    name: 'نیلی',
    tagline: 'بنفش‌آبی شاهانه',
    light: '#4F46E5 #4338CA #EEF2FF #E0E7FF #C7D2FE #818CF8',
    dark: '#818CF8 #6366F1 #1B1B3D #242453 #393885 #A5B4FC',
    chrome: '#10102A #1E1E45 #1A1A3B',
  },
  {
    id: 'moss',
    name: 'خزه',
    tagline: 'سبز خاکی و بی‌صدا',
    light: '#4D7C0F #3F6212 #F7FEE7 #ECFCCB #D9F99D #84CC16',
    dark: '#A3E635 #84CC16 #1D2A0B #293B10 #455F1C #BEF264',
    chrome: '#131A0A #232E13 #1D2810',
  },
  {
    id: 'slate',
    name: 'سنگ‌نبشته',
    tagline: 'خاکستری حرفه‌ای',
    light: '#475569 #334155 #F8FAFC #F1F5F9 #CBD5E1 #0EA5E9',
    dark: '#94A3B8 #64748B #1B222E #242D3C #3B4759 #38BDF8',
  },
  {
    id: 'mono',
    name: 'تک‌رنگ',
    tagline: 'سیاه و سفید خالص',
    light: '#18181B #000000 #FAFAFA #F4F4F5 #D4D4D8 #52525B',
    dark: '#FAFAFA #E4E4E7 #1F1F22 #2A2A2E #44444A #A1A1AA',
    chrome: '#0A0A0B #1F1F22 #1A1A1D',
  },
];

/**
 * The very object that `knownThemes` starts with, not a second copy.
 */
export const colorThemes: AppTheme[] = [defaultTheme, ...sources.map(toColorTheme)];
