/**
 * Holds the SVG path of each music sign under the name that PlayerIcon looks up, where an unknown
 * name gives undefined. The paths share one square of coordinates, so a sign can be shown at any
 * size without a drawing of its own.
 */
export interface PlayerIconDrawing {
  path: string;
  /**
   * Left out for signs made of lines, such as 'note'. 'star' reads `--star-fill`, so a stylesheet
   * can fill it, and stays hollow otherwise.
   */
  fill?: string;
  stroke?: number;
}

/** In a square of 24 units. */
export const playerIconDrawings = new Map<string, PlayerIconDrawing>([
  [
    'note',
    {
      path: 'M3.8 17.5a2.7 2.7 0 1 0 5.4 0a2.7 2.7 0 1 0-5.4 0M13.6 15.5a2.7 2.7 0 1 0 5.4 0a2.7 2.7 0 1 0-5.4 0M9.2 17.5v-11L19 4.5v11',
    },
  ],
  ['play', { path: 'M8 5.5v13l10.5-6.5z', fill: 'currentColor' }],
  ['pause', { path: 'M7.5 6.5h1.5v11H7.5zM15 6.5h1.5v11H15z', fill: 'currentColor' }],
  ['prev', { path: 'M18 6.5v11L9.5 12zM6 6.5v11', fill: 'currentColor' }],
  ['next', { path: 'M6 6.5v11l8.5-5.5zM18 6.5v11', fill: 'currentColor' }],
  ['rewind', { path: 'M11 7v10l-7-5zM20 7v10l-7-5z', fill: 'currentColor' }],
  ['forward', { path: 'M13 7v10l7-5zM4 7v10l7-5z', fill: 'currentColor' }],
  [
    'list',
    {
      path: 'M4 6.5h10.5M4 12h10.5M4 17.5h10.5M19.3 6l.5.5-.5.5-.5-.5zM19.3 11.5l.5.5-.5.5-.5-.5zM19.3 17l.5.5-.5.5-.5-.5z',
    },
  ],
  ['volume', { path: 'M4.5 9.5v5H8l5 4.3V5.2l-5 4.3zM16.8 8.8a4.5 4.5 0 0 1 0 6.4' }],
  [
    'star',
    {
      path: 'M12 3.6L14.41 9.28L20.56 9.82L15.9 13.87L17.29 19.88L12 16.7L6.71 19.88L8.1 13.87L3.44 9.82L9.59 9.28z',
      fill: 'var(--star-fill, none)',
    },
  ],
  ['close', { path: 'M6 6l12 12M18 6L6 18', stroke: 2.4 }],
]);
