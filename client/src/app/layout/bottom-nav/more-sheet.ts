import { ChangeDetectionStrategy, Component, effect, input, output, viewChild } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { RouterLink } from '@angular/router';
import { BuildLater } from '#app/shared/motion/build-later';
import { viewportWidth } from '#app/shared/motion/viewport';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import type { NavEntry } from '../navigation/destinations';

/** From this width on the styles hide the sheet, though it stays open. */
const WIDE = 768;

/** The sections that the dock has no room for. */
@Component({
  selector: 'app-more-sheet',
  imports: [Backdrop, BuildLater, Icon, NgTemplateOutlet, RouterLink, SheetFrame],
  templateUrl: './more-sheet.html',
  styleUrl: './more-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoreSheet {
  readonly entries = input.required<readonly NavEntry[]>();
  readonly currentUrl = input.required<string>();
  readonly closed = output();
  private readonly sheet = viewChild(SheetFrame);

  constructor() {
    const width = viewportWidth();
    effect(onCleanup => {
      if (this.sheet() && width() < WIDE) onCleanup(stopLoops());
    });
  }
}

/** What goes on moving behind the backdrop has to be blurred anew at every frame. Returns what lets it go on. */
function stopLoops(): () => void {
  const loops =
    document.getAnimations?.().filter(({ effect }) => effect?.getTiming().iterations === Infinity) ?? [];
  const setRate = (rate: number) => loops.forEach(loop => (loop.playbackRate = rate));
  setRate(0);
  return () => setRate(1);
}
