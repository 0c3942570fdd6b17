/*
 * Wraps the shared audience page with the content and the phone for parents.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { setPageTags } from '#app/legal/public/page-tags';
import { AudiencePage } from './audience-page';
import { parentsContent } from './parents-content';
import { ParentsPhone } from './phones/parents-phone';

@Component({
  selector: 'app-landing-parent',
  imports: [AudiencePage, ParentsPhone],
  template: `<app-audience-page [content]="content"><app-parents-phone /></app-audience-page>`,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'for-parents' },
})
export class LandingParent {
  protected readonly content = parentsContent;

  /**
   * The page's tags and its visible text come from the same constant, so a change to
   * parentsContent reaches both.
   */
  constructor() {
    setPageTags(parentsContent);
  }
}
