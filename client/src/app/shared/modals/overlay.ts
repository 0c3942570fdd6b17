import {
  type AfterViewInit,
  Directive,
  ElementRef,
  inject,
  InjectionToken,
  input,
  type OnDestroy,
} from '@angular/core';
import { ModalMark } from './modal-mark';
import { TopLayer } from './top-layer';

/** Provided as true by a component whose overlays lie above whatever is open when they appear. */
export const ABOVE_ALL = new InjectionToken<boolean>('ABOVE_ALL');

/** Moves its host to the end of the page, out of whatever would clip it, and counts it as an open modal. */
@Directive({ selector: '[appOverlay]', hostDirectives: [ModalMark] })
export class Overlay implements AfterViewInit, OnDestroy {
  /** Custom properties that the host would lose with its ancestors. */
  readonly appOverlayVars = input<Record<string, string>>({});
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly topLayer = inject(TopLayer);
  private readonly isAboveAll = inject(ABOVE_ALL, { optional: true }) ?? false;

  ngAfterViewInit() {
    for (const [name, value] of Object.entries(this.appOverlayVars())) {
      if (value) this.host.style.setProperty(name, value);
    }
    this.topLayer.put(this.host, this.isAboveAll);
  }

  ngOnDestroy() {
    this.topLayer.remove(this.host);
  }
}
