/*
 * Holds the colours of the seasons, in a light and a dark variant, and hands the chosen variant on
 * as CSS custom properties. The particle colours are not among those properties, so whoever draws
 * particles has to read them from the table.
 */
import type { SeasonName } from '#contract/season';

export interface SeasonPalette {
  glow: string;
  accent: string;
  accent2: string;
  particles: readonly string[];
}

/**
 * The Record type makes a season without an entry, or without one of its two variants, a compile
 * error. `palette` may be called here although it stands below, because function declarations are
 * hoisted.
 */
export const seasonPalettes: Record<SeasonName, Record<'light' | 'dark', SeasonPalette>> = {
  spring: {
    light: palette('#c7f2d4', '#ffb3cf', '#fff1a8', ['#ffc2d9', '#ff9fc3', '#ffe0ec', '#ffffff']),
    dark: palette('#9fe3b8', '#ff9fc3', '#ffe27a', ['#ffa8c8', '#ff86b2', '#ffd3e4', '#f3fff6']),
  },
  summer: {
    light: palette('#ffe98a', '#ffd23f', '#7fe3f0', ['#ffffff', '#bff4fb', '#ffe98a']),
    dark: palette('#ffe27a', '#ffd23f', '#5fd3e3', ['#ffe27a', '#fff3b0', '#9fe8f2']),
  },
  autumn: {
    light: palette('#ffd89a', '#f4a52f', '#d9481f', ['#f08a24', '#d9481f', '#f4b73f', '#b8461a']),
    dark: palette('#ffc67a', '#f0a030', '#e0552a', ['#f08a24', '#e0552a', '#f4b73f', '#c85a22']),
  },
  winter: {
    light: palette('#e4f1ff', '#bfe3ff', '#d9ccff', ['#ffffff', '#e9f4ff', '#cfe6ff']),
    dark: palette('#c9e2ff', '#a9d4ff', '#c7b8ff', ['#ffffff', '#dbeaff', '#b9d6ff']),
  },
};

function palette(glow: string, accent: string, accent2: string, particles: string[]): SeasonPalette {
  return { glow, accent, accent2, particles };
}

/** The custom properties that a surface in the season's dress hands down. */
export function seasonVars(season: SeasonName, isDark: boolean): Record<string, string> {
  const { glow, accent, accent2 } = seasonPalettes[season][isDark ? 'dark' : 'light'];
  return { '--sx-glow': glow, '--sx-accent': accent, '--sx-accent-2': accent2 };
}
