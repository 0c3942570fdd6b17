import { DestroyRef, Directive, inject, TemplateRef, ViewContainerRef } from '@angular/core';
import { afterPaint } from '#app/core/after-paint';

/**
 * Builds its host once what stands around it has been painted. A slow phone thus answers a tap with the backdrop
 * of a sheet, which fades in while the sheet is being made.
 */
@Directive({ selector: '[appBuildLater]' })
export class BuildLater {
  constructor() {
    const [place, template] = [inject(ViewContainerRef), inject(TemplateRef)];
    inject(DestroyRef).onDestroy(afterPaint(() => place.createEmbeddedView(template)));
  }
}
