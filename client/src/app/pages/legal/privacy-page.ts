/*
 * Hands the privacy document to the shared legal page, whose element is the whole template of this
 * component.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { privacy } from '#app/legal/documents/privacy';
import { LegalPage } from './legal-page';

@Component({
  selector: 'app-privacy-page',
  imports: [LegalPage],
  template: '<app-legal-page [doc]="doc" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PrivacyPage {
  protected readonly doc = privacy;
}
