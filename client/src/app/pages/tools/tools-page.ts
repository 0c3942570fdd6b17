/*
 * Lists the tools by category and search and keeps track of the open one by its id. `ToolMemory`
 * is provided by the page itself, so it lives as long as the page, while opening and closing tools
 * only changes `activeTool`.
 */
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { DeskPicture } from './frame/desk-picture';
import { ToolMemory } from './frame/tool-memory';
import { ToolPanel } from './frame/tool-panel';
import { ToolRing } from './frame/tool-ring';
import { categories, type CategoryId, countFor, filterTools, workshopTools } from './workshop-tools';

/** The workshop: fourteen small tools for studying, one open at a time. */
@Component({
  selector: 'app-tools',
  imports: [DeskPicture, Icon, PageHeader, ToolPanel, ToolRing],
  providers: [ToolMemory],
  templateUrl: './tools-page.html',
  styleUrl: './tools-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ToolsPage {
  /**
   * Counted once per page from the category alone; a search does not change these counts.
   */
  protected readonly categories = categories.map(category => ({ ...category, count: countFor(category.id) }));
  protected readonly query = signal('');
  protected readonly activeCategory = signal<CategoryId>('all');
  protected readonly filteredTools = computed(() => filterTools(this.activeCategory(), this.query()));
  /**
   * A query of spaces counts as no search.
   */
  protected readonly isFeaturing = computed(() => this.activeCategory() === 'all' && !this.query().trim());
  private readonly activeTool = signal<number | null>(null);
  /**
   * Undefined when no tool is open, as null matches no id.
   */
  protected readonly currentTool = computed(() => workshopTools.find(({ id }) => id === this.activeTool()));

  protected openTool(id: number) {
    this.activeTool.set(id);
  }

  protected closeTool() {
    this.activeTool.set(null);
  }
}
