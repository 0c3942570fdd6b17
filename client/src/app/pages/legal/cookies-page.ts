/*
 * Hands the cookies document to the shared legal page, which does all the rendering; nothing else
 * is decided here.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { cookies } from '#app/legal/documents/cookies';
import { LegalPage } from './legal-page';

@Component({
  selector: 'app-cookies-page',
  imports: [LegalPage],
  template: '<app-legal-page [doc]="doc" />',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CookiesPage {
  protected readonly doc = cookies;
}
