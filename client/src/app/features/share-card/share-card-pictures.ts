/*
 * Gathers the avatar, the logo and the icons for one card, all at the same time. Icons are built
 * from sprite symbols as standalone SVG images, and only those that loaded end up in the map,
 * under their names.
 */
import { inject, Injectable } from '@angular/core';
import { environment } from '#app/core/environment';
import { within } from '#app/core/within';
import { loadImage } from '#app/shared/canvas/page-canvas';
import { IconSpriteService } from '#app/shared/widgets/icon/icon-sprite-service';
import { BADGE_ICON, LEVEL_ICON, type ShareCardAssets } from './share-card-blocks';
import { type ShareCardData, SHOWN_BADGES } from './share-card-layout';

const LOGO = '/logo.png';
const TIMEOUT_MS = 6000;

/** Loads the pictures that stand on a share card. What doesn't come is left out. */
@Injectable({ providedIn: 'root' })
export class ShareCardPictures {
  private readonly sprite = inject(IconSpriteService);

  async load({ avatarUrl, badges }: ShareCardData): Promise<ShareCardAssets> {
    // The level icon goes in first, so a badge with the same icon name doesn't replace its size
    // and colour. Badges that share an icon load it once.
    const wanted = new Map([[LEVEL_ICON.name, LEVEL_ICON]]);
    for (const { icon: name } of badges.slice(0, SHOWN_BADGES)) {
      if (!wanted.has(name)) wanted.set(name, { name, ...BADGE_ICON });
    }
    const [avatar, logo, ...icons] = await Promise.all([
      avatarUrl ? loadInTime(avatarUrl) : null,
      loadInTime(LOGO),
      ...[...wanted.values()].map(icon => this.loadIcon(icon)),
    ]);
    // Same order as the icons above, since both come from `wanted`; the index below relies on it.
    const names = [...wanted.keys()];
    return {
      avatar,
      logo,
      icons: new Map(icons.flatMap((icon, i) => (icon ? [[names[i]!, icon]] : []))),
      site: new URL(environment.webUrl).hostname,
    };
  }

  private async loadIcon({ name, size, color }: typeof LEVEL_ICON): Promise<HTMLImageElement | null> {
    const symbol = await this.sprite.symbol(name);
    if (!symbol) return null;
    const box = symbol.getAttribute('viewBox') ?? '0 0 24 24';
    // An SVG loaded as an image inherits nothing from the page, so the namespace, size and stroke
    // must be written into it.
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="${box}" fill="none" stroke="${color}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${symbol.innerHTML}</svg>`;
    // Encoded because a bare "#" would end the data and start a fragment.
    return loadInTime(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`);
  }
}

function loadInTime(address: string): Promise<HTMLImageElement | null> {
  return within(loadImage(address), TIMEOUT_MS, null);
}
