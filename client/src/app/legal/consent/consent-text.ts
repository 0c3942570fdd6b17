/*
 * Turns one of the fixed consent lines, picked by its key, into parts that a template can render.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { toInlineParts } from '../rendering/inline-parts';
import { LegalInline } from '../rendering/legal-inline';
import { consentLines } from './consent-lines';

@Component({
  selector: 'app-consent-text',
  imports: [LegalInline],
  templateUrl: './consent-text.html',
  styleUrl: './consent-text.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ConsentText {
  /**
   * Typed by the keys of `consentLines`, so an unknown line fails to compile.
   */
  readonly line = input.required<keyof typeof consentLines>();
  /** Smaller and paler, for a form that has more to say. */
  readonly quiet = input(false, { transform: booleanAttribute });
  /**
   * Null means that the line belongs to no legal page, so a link to any of them stays a link.
   */
  protected readonly parts = computed(() => toInlineParts(consentLines[this.line()], null));
}
