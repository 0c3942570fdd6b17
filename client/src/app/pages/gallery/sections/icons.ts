/*
 * Lists the icons by name, read from the sprite itself and not from a list kept by hand.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { IconSpriteService } from '#app/shared/widgets/icon/icon-sprite-service';

@Component({
  selector: 'app-gallery-icons',
  imports: [Icon],
  templateUrl: './icons.html',
  styleUrl: './icons.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Icons {
  protected readonly names = signal<string[]>([]);

  constructor() {
    const sprite = inject(IconSpriteService);
    void sprite.load().then(() => {
      // Waits for the load, as the symbols are looked up in the document; until then names is
      // empty.
      this.names.set(Array.from(document.querySelectorAll('symbol'), ({ id }) => id));
    });
  }
}
