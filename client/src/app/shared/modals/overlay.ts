import { type AfterViewInit, Directive, ElementRef, inject, input, type OnDestroy } from '@angular/core';
import { ModalMark } from './modal-mark';

/** Moves its host to the end of the page, out of whatever would clip it, and counts it as an open modal. */
@Directive({ selector: '[appOverlay]', hostDirectives: [ModalMark] })
export class Overlay implements AfterViewInit, OnDestroy {
  /** Custom properties that the host would lose with its ancestors. */
  readonly appOverlayVars = input<Record<string, string>>({});
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit() {
    for (const [name, value] of Object.entries(this.appOverlayVars())) {
      if (value) this.host.style.setProperty(name, value);
    }
    document.body.append(this.host);
  }

  ngOnDestroy() {
    this.host.remove();
  }
}
