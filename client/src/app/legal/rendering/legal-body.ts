import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import type { LegalDoc } from '../documents/legal-document';
import { toClauseView } from './inline-parts';
import { LegalInline } from './legal-inline';

/** A whole legal document, clause by clause. */
@Component({
  selector: 'app-legal-body',
  imports: [Fa, LegalInline],
  templateUrl: './legal-body.html',
  styleUrl: './legal-body.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LegalBody {
  readonly doc = input.required<LegalDoc>();
  readonly mode = input<'page' | 'sheet'>('page');
  readonly heading = input<'h2' | 'h3'>('h2');
  /** Keeps the clauses' ids apart from those of another document on the screen. */
  readonly idPrefix = input('');
  protected readonly view = computed(() => toClauseView(this.doc().clauses, this.doc().path));
}
