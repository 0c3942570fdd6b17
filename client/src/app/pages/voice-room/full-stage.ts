import { inject, Injectable } from '@angular/core';
import { TopLayer } from '#app/shared/modals/top-layer';

/** Lays an element over everything: in full screen, else as a popover. Sheets that open meanwhile stand in it. */
@Injectable({ providedIn: 'root' })
export class FullStage {
  private readonly topLayer = inject(TopLayer);

  async enter(element: HTMLElement) {
    this.topLayer.enterDialog(element);
    await element.requestFullscreen?.().catch(() => undefined);
    if (!element.isConnected || document.fullscreenElement === element) return;
    if (typeof element.showPopover !== 'function') return;
    element.popover = 'manual';
    element.showPopover();
  }

  async leave(element: HTMLElement) {
    this.topLayer.leaveDialog(element);
    if (element.popover) {
      if (element.matches(':popover-open')) element.hidePopover();
      element.removeAttribute('popover');
    }
    if (document.fullscreenElement === element) await document.exitFullscreen().catch(() => undefined);
  }
}
