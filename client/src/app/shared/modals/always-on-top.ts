import { DestroyRef, Directive, effect, ElementRef, inject } from '@angular/core';
import { TopLayer } from './top-layer';

/** Keeps its host above everything, whatever opens later: dialogs, popovers and full screens included. */
@Directive({ selector: '[appAlwaysOnTop]' })
export class AlwaysOnTop {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly topLayer = inject(TopLayer);

  constructor() {
    const rise = ({ target }: Event) => target !== this.host && this.rise();
    document.addEventListener('toggle', rise, true); // a popover or dialog has opened
    document.addEventListener('fullscreenchange', rise);
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('toggle', rise, true);
      document.removeEventListener('fullscreenchange', rise);
      this.topLayer.remove(this.host);
    });
    effect(() => {
      this.topLayer.dialogs();
      this.rise();
    });
  }

  private rise() {
    this.topLayer.put(this.host, true);
  }
}
