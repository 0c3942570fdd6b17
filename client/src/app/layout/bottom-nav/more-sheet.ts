import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { RouterLink } from '@angular/router';
import { keepTabInside, rememberFocus } from '../../shared/motion/focus';
import { Overlay } from '../../shared/motion/overlay';
import { Icon } from '../../shared/widgets/icon/icon';
import type { NavEntry } from '../navigation/destinations';

/** The sections that the dock has no room for. */
@Component({
  selector: 'app-more-sheet',
  imports: [Icon, NgTemplateOutlet, Overlay, RouterLink],
  templateUrl: './more-sheet.html',
  styleUrl: './more-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoreSheet {
  readonly entries = input.required<readonly NavEntry[]>();
  readonly currentUrl = input.required<string>();
  readonly closed = output();
  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  protected readonly keepTabInside = keepTabInside;

  constructor() {
    inject(DestroyRef).onDestroy(rememberFocus());
    afterNextRender(() => queueMicrotask(() => this.sheet().nativeElement.focus({ preventScroll: true })));
  }
}
