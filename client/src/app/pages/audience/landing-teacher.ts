/*
 * Wraps the shared audience page with the content and the phone for schools.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { setPageTags } from '#app/legal/public/page-tags';
import { AudiencePage } from './audience-page';
import { schoolsContent } from './schools-content';
import { SchoolsPhone } from './phones/schools-phone';

@Component({
  selector: 'app-landing-teacher',
  imports: [AudiencePage, SchoolsPhone],
  template: `<app-audience-page [content]="content"><app-schools-phone /></app-audience-page>`,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'for-schools' },
})
export class LandingTeacher {
  protected readonly content = schoolsContent;

  /**
   * Tags are set on creation, from the same constant that the template passes on, so both stay in
   * step.
   */
  constructor() {
    setPageTags(schoolsContent);
  }
}
