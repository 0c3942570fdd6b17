import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import type { SeasonAsset } from '#contract/season';

interface Badge {
  asset: SeasonAsset;
  content: Buffer;
}

/** The pictures for the start button, by occasion. Each address keeps its content for ever. */
export const badges = new Map<string, Badge>(
  readdirSync(new URL('badges', import.meta.url)).map(file => {
    const content = readFileSync(new URL(`badges/${file}`, import.meta.url));
    const id = file.replace('.svg', '');
    const fileName = `${id}-${createHash('sha1').update(content).digest('hex').slice(0, 8)}.svg`;
    const asset: SeasonAsset = {
      url: `/api/v1/app/theme/badges/${fileName}`,
      fileName,
      format: 'svg',
      contentType: 'image/svg+xml',
      width: 96,
      height: 96,
    };
    return [id, { asset, content }];
  }),
);

/** The client's name for the place: `Occasion-StudentDay-StartButton-96x96`. */
export function badgeSlot(id: string): string {
  const name = id.replace(/(^|-)(\w)/g, (_, _dash, letter: string) => letter.toUpperCase());
  return `Occasion-${name}-StartButton-96x96`;
}
