import {
  ChangeDetectionStrategy,
  Component,
  effect,
  type ElementRef,
  input,
  output,
  viewChild,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { RouterLink } from '@angular/router';
import { Modal } from '#app/shared/modals/modal';
import { Overlay } from '#app/shared/modals/overlay';
import { BuildLater } from '#app/shared/motion/build-later';
import { viewportWidth } from '#app/shared/motion/viewport';
import { Icon } from '#app/shared/widgets/icon/icon';
import type { NavEntry } from '../navigation/destinations';

/** From this width on the styles hide the sheet, though it stays open. */
const WIDE = 768;

/** The sections that the dock has no room for. */
@Component({
  selector: 'app-more-sheet',
  imports: [BuildLater, Icon, Modal, NgTemplateOutlet, Overlay, RouterLink],
  templateUrl: './more-sheet.html',
  styleUrl: './more-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoreSheet {
  readonly entries = input.required<readonly NavEntry[]>();
  readonly currentUrl = input.required<string>();
  readonly closed = output();
  private readonly sheet = viewChild<ElementRef<HTMLElement>>('sheet');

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
