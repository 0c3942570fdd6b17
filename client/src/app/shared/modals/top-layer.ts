import { Injectable, signal } from '@angular/core';

/**
 * Where overlays stand: at the end of the page, or of the newest native modal dialog while there is one, since
 * the browser lets nobody use what lies outside it.
 */
@Injectable({ providedIn: 'root' })
export class TopLayer {
  /** The overlays, and whether each lies above everything. */
  private readonly overlays = new Map<HTMLElement, boolean>();
  private readonly _dialogs = signal<readonly HTMLElement[]>([]);
  readonly dialogs = this._dialogs.asReadonly();

  /** Puts it above the overlays that are there, or, `aboveAll`, also above dialogs, popovers and full screens. */
  put(overlay: HTMLElement, aboveAll = false) {
    // One that leaves together with others is gone from the page before it says so.
    const place = this.dialogs().findLast(dialog => dialog.isConnected) ?? document.body;
    this.overlays.set(overlay, aboveAll);
    if (overlay.parentElement !== place || !aboveAll) place.append(overlay);
    if (!aboveAll || typeof overlay.showPopover !== 'function') return;
    overlay.popover = 'manual';
    if (overlay.matches(':popover-open')) overlay.hidePopover();
    overlay.showPopover();
  }

  remove(overlay: HTMLElement) {
    this.overlays.delete(overlay);
    overlay.remove();
  }

  enterDialog(dialog: HTMLElement) {
    this._dialogs.update(dialogs => [...dialogs, dialog]);
  }

  /** What stood in the dialog but goes on without it finds another place. */
  leaveDialog(dialog: HTMLElement) {
    this._dialogs.update(dialogs => dialogs.filter(other => other !== dialog));
    for (const [overlay, aboveAll] of this.overlays) {
      if (!overlay.isConnected || dialog.contains(overlay)) this.put(overlay, aboveAll);
    }
  }
}
