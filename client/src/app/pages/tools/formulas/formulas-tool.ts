/*
 * Shows the formula sheet with its subject filter. Query and category are kept in Formulas, while
 * this class adds the Persian labels and prepares descriptions for right-to-left text.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import type { Subject } from '#contract/rules/formula-sheet';
import { openTool } from '../frame/tool-memory';
import { Formulas } from './formulas';

@Component({
  selector: 'formulas-tool',
  imports: [EmptyState, Icon],
  templateUrl: './formulas-tool.html',
  styleUrls: ['../frame/tool.css', './formulas-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FormulasTool {
  protected readonly tool = openTool(Formulas);
  protected readonly categories: { id: Subject | 'all'; label: string }[] = [
    { id: 'all', label: 'همه' },
    { id: 'math', label: 'ریاضی' },
    { id: 'phys', label: 'فیزیک' },
    { id: 'chem', label: 'شیمی' },
    { id: 'bio', label: 'زیست' },
  ];
  /**
   * Relies on an entry for each Subject; one without would throw here.
   */
  protected readonly label = (category: Subject) => this.categories.find(({ id }) => id === category)!.label;

  /** Apart, as the letters at a comma would else change places; so would a number and its unit. */
  protected parts(description: string): string[] {
    // The invisible marks isolate the first temperature as left-to-right text. The split then
    // takes the Persian comma and its space away.
    return description.replace(/[۰-۹]+°C/, '\u2066$&\u2069').split('، ');
  }
}
