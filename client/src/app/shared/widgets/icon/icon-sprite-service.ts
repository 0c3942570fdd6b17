import { Injectable } from '@angular/core';
import { buildInfo } from '#app/core/environment';
import { storage } from '#app/core/storage';

const CONTAINER_ID = 'ketavo-icon-sprite';
/** Which build's icons the browser has kept. */
const BUILD_KEY = 'ketavo_icons';

/** Brings the file with all icons into the page, once. Without it icons stay blank. */
@Injectable({ providedIn: 'root' })
export class IconSpriteService {
  private loading?: Promise<void>;

  load(): Promise<void> {
    return (this.loading ??= this.fetchSprite().catch(() => undefined));
  }

  /** For drawing an icon outside the page, as on a picture to share. */
  async symbol(id: string): Promise<Element | null> {
    await this.load();
    const symbols = document.querySelectorAll(`#${CONTAINER_ID} symbol`);
    return Array.from(symbols).find(symbol => symbol.id === id) ?? null;
  }

  private async fetchSprite() {
    if (typeof fetch !== 'function' || document.getElementById(CONTAINER_ID)) return;
    // A copy from before an update would lack the newest icons.
    const isCurrent = storage.read(BUILD_KEY) === buildInfo.buildId;
    const reply = await fetch('/icons/sprite.svg', { cache: isCurrent ? 'force-cache' : 'no-cache' });
    if (!reply.ok) return;
    storage.write(BUILD_KEY, buildInfo.buildId);
    const container = document.createElement('div');
    container.id = CONTAINER_ID;
    container.setAttribute('aria-hidden', 'true');
    container.style.display = 'none';
    container.innerHTML = await reply.text();
    document.body.append(container);
  }
}
