/*
 * Builds the themes that show a picture behind translucent surfaces. Each entry of the table gives
 * its brand colours, an opaque background and the hues of its glass; `toSurfaces` adds the
 * opacities, which are the same for all scenes but for the lines. The result is laid over the dark
 * neutrals, and the pictures are looked up by the theme's id.
 */
import type { AppTheme } from './app-theme';
import { backdrops, overlays, sceneGrain } from './scene-pictures';
import { darkNeutrals, toBrand, type Neutrals } from './theme-palette';

/**
 * Typing `id` by the backdrops means that a scene without a picture of that name doesn't compile.
 * An overlay may be missing.
 */
interface Source {
  id: keyof typeof backdrops;
  name: string;
  tagline: string;
  /** Three stops of a gradient. */
  swatch: string;
  /**
   * Six colours parted by single spaces, in the order `toBrand` reads them.
   */
  brand: string;
  background: string;
  glass: Glass;
}

/** The hues of translucent surfaces, as red, green and blue. */
interface Glass {
  /**
   * Bare numbers without `rgba()`, as `toSurfaces` puts them in front of an opacity: '18,25,45'
   * becomes rgba(18,25,45,0.72).
   */
  surface: string;
  raised: string;
  subtle: string;
  subtle2: string;
  /**
   * Also the hue of the frame's line, which differs from this one only in opacity.
   */
  border: string;
  borderStrong: string;
  chrome: string;
  active: string;
  /** How much of the lines one sees. */
  lines?: [border: number, strong: number, chrome: number];
}

const sources: Source[] = [
  {
    id: 'aurora-night',
    name: 'شفق قطبی',
    tagline: 'پرده‌های نور روی آسمان قطب',
    swatch: '#0B1026, #1E3A8A 45%, #34D399',
    brand: '#6EE7B7 #34D399 #0E2A28 #123B37 #1E5F58 #818CF8',
    background: '#070B18',
    glass: {
      surface: '18,25,45',
      raised: '26,35,60',
      subtle: '24,32,55',
      subtle2: '32,42,70',
      border: '120,150,220',
      borderStrong: '130,165,235',
      chrome: '10,15,30',
      active: '52,211,153',
    },
  },
  {
    id: 'deep-ocean',
    name: 'ژرفای اقیانوس',
    tagline: 'نور کم‌جان زیر آب',
    swatch: '#04131F, #0E7490 55%, #22D3EE',
    brand: '#22D3EE #06B6D4 #082832 #0B3644 #12556B #5EEAD4',
    background: '#04101A',
    glass: {
      surface: '8,30,44',
      raised: '12,40,57',
      subtle: '10,36,52',
      subtle2: '15,47,66',
      border: '90,180,215',
      borderStrong: '105,195,230',
      chrome: '4,18,28',
      active: '34,211,238',
    },
  },
  {
    id: 'sand-dune',
    name: 'کویر',
    tagline: 'شن گرم زیر آفتاب غروب',
    swatch: '#1B1206, #B45309 55%, #FCD34D',
    brand: '#FBBF24 #F59E0B #2C1F08 #3E2C0B #67491A #FB923C',
    background: '#120C05',
    glass: {
      surface: '38,26,11',
      raised: '50,35,16',
      subtle: '46,32,14',
      subtle2: '60,43,20',
      border: '225,170,90',
      borderStrong: '240,185,105',
      chrome: '22,15,6',
      active: '251,191,36',
    },
  },
  {
    id: 'sakura-dusk',
    name: 'غروب شکوفه',
    tagline: 'گلبرگ‌های صورتی در تاریکی',
    swatch: '#180A14, #9D174D 50%, #F9A8D4',
    brand: '#F9A8D4 #F472B6 #33122A #46193A #6E2A5B #C4B5FD',
    background: '#100710',
    glass: {
      surface: '38,16,34',
      raised: '51,23,46',
      subtle: '46,20,41',
      subtle2: '61,29,55',
      border: '235,140,195',
      borderStrong: '245,160,210',
      chrome: '20,9,19',
      active: '249,168,212',
    },
  },
  {
    id: 'carbon',
    name: 'کربن',
    tagline: 'بافت صنعتی و بی‌رحم',
    swatch: '#0A0A0B, #27272A 55%, #71717A',
    brand: '#E4E4E7 #D4D4D8 #1F1F22 #2A2A2E #44444A #38BDF8',
    background: '#08080A',
    glass: {
      surface: '24,24,27',
      raised: '34,34,38',
      subtle: '32,32,36',
      subtle2: '45,45,50',
      border: '255,255,255',
      borderStrong: '255,255,255',
      chrome: '12,12,14',
      active: '228,228,231',
      lines: [0.12, 0.26, 0.1],
    },
  },
  {
    id: 'starfield',
    name: 'میدان ستاره',
    tagline: 'سکوت عمیق فضا',
    swatch: '#000000, #1E1B4B 55%, #818CF8',
    brand: '#A5B4FC #818CF8 #1B1B3D #242453 #393885 #67E8F9',
    background: '#04040C',
    glass: {
      surface: '16,15,38',
      raised: '25,24,54',
      subtle: '22,21,48',
      subtle2: '33,32,68',
      border: '140,145,240',
      borderStrong: '155,160,250',
      chrome: '7,7,20',
      active: '165,180,252',
    },
  },
];

/**
 * `toSurfaces` can be called here although it stands further down, as function declarations are
 * hoisted; `sources` is a constant and has to come first.
 */
export const sceneThemes: AppTheme[] = sources.map(source => {
  const { id, name, tagline, swatch, brand, background, glass } = source;
  // The order matters: later spreads win. The surfaces replace ten of the neutrals, while the five
  // text colours, `onPrimary`, `chromeText` and `chromeMuted` stay those of the dark set.
  const palette = { ...darkNeutrals, ...toBrand(brand), ...toSurfaces(background, glass) };
  // Both modes share one palette, so the colours are the same whichever is asked for. For
  // aurora-night and sand-dune `overlay` is undefined, which `toLook` writes as 'none'.
  return {
    id,
    name,
    tagline,
    group: 'scene',
    swatch: `linear-gradient(135deg, ${swatch})`,
    light: palette,
    dark: palette,
    scene: { backdrop: backdrops[id], overlay: overlays[id], grain: sceneGrain },
  };
});

function toSurfaces(bg: string, glass: Glass): Partial<Neutrals> {
  // Carbon alone brings its own opacities, lower ones for its white lines. Aurora-night takes the
  // defaults: its border is rgba(120,150,220,0.16), and its frame's line has the same hue at 0.14.
  const [border, borderStrong, chromeBorder] = glass.lines ?? [0.16, 0.3, 0.14];
  return {
    bg,
    surface: `rgba(${glass.surface},0.72)`,
    surfaceRaised: `rgba(${glass.raised},0.82)`,
    subtle: `rgba(${glass.subtle},0.55)`,
    subtle2: `rgba(${glass.subtle2},0.6)`,
    border: `rgba(${glass.border},${border})`,
    borderStrong: `rgba(${glass.borderStrong},${borderStrong})`,
    chrome: `rgba(${glass.chrome},0.78)`,
    chromeBorder: `rgba(${glass.border},${chromeBorder})`,
    chromeActive: `rgba(${glass.active},0.14)`,
  };
}
