import { computed, inject, Injectable } from '@angular/core';
import type { Subject } from '#contract/subjects';
import { loading } from '#app/core/api/loading';
import { SubjectsClient } from '#app/features/study/subjects-client';
import { subjectGlyph } from '#app/features/subjects/subject-glyph';
import type { SubjectGlyph } from '#app/features/subjects/subject-glyphs';

/** The subjects that the app offers. Students may use any other name as well. */
@Injectable()
export class SubjectList {
  private readonly client = inject(SubjectsClient);
  private readonly list = loading({ ask: () => this.client.getSubjects(), lazy: true });
  readonly subjects = computed(() => this.list.data() ?? []);
  readonly isKnown = computed(() => this.list.data() !== undefined);
  readonly error = this.list.error;
  private readonly colors = computed(() => new Map(this.subjects().map(({ name, color }) => [name, color])));

  private readonly glyphs = new Map<string, SubjectGlyph>();

  loadSubjects() {
    this.list.reload();
  }

  subjectColor(name: string): string {
    return this.colors().get(name) ?? 'var(--color-primary)';
  }

  /** Looked up once, as every drawing of the list asks for all of them. */
  glyph(subject: Subject): SubjectGlyph {
    const glyph = this.glyphs.get(subject.id) ?? subjectGlyph(subject);
    this.glyphs.set(subject.id, glyph);
    return glyph;
  }
}
