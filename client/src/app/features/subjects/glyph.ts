import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { SubjectGlyph } from './subject-glyphs';

/** Draws what stands for a subject or a kind of study, in the colour of the text around it. */
@Component({
  selector: 'subject-glyph',
  templateUrl: './glyph.html',
  styleUrl: './glyph.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Glyph {
  readonly glyph = input.required<SubjectGlyph>();
  /** Pixels. */
  readonly size = input(18);
}
