/*
 * Hands the terms document to the shared legal page, whose element is the whole template of this
 * component.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { terms } from '#app/legal/documents/terms';
import { LegalPage } from './legal-page';

@Component({
  selector: 'app-terms-page',
  imports: [LegalPage],
  template: '<app-legal-page [doc]="doc" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TermsPage {
  protected readonly doc = terms;
}
