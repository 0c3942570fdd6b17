/*
 * Shows the work and break phases as tabs. The tool holds the mode, and the chosen tab and the
 * label are computed from it, so they also follow when a phase ends by itself.
 */
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { ToolClock } from '../frame/tool-clock';
import { openTool } from '../frame/tool-memory';
import { ToolRing } from '../frame/tool-ring';
import { Pomodoro, type PomodoroMode, ROUNDS } from './pomodoro';

/**
 * The order is that of the tabs: `chosen` turns a mode into its index here, and `choose` turns an
 * index back into a mode.
 */
const MODES: PomodoroMode[] = ['work', 'short', 'long'];
const LABELS = { work: 'تمرکز', short: 'استراحت کوتاه', long: 'استراحت بلند' };

@Component({
  selector: 'pomodoro-tool',
  imports: [Fa, Icon, Tabs, ToolClock, ToolRing],
  templateUrl: './pomodoro-tool.html',
  styleUrls: ['../frame/tool.css', './pomodoro-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.break]': "tool.mode() !== 'work'" },
})
export class PomodoroTool {
  protected readonly tool = openTool(Pomodoro);
  /**
   * Same order as MODES. The minutes repeat the 1500, 300 and 900 seconds in `Pomodoro`, so both
   * change together.
   */
  protected readonly names = ['کار ۲۵', 'استراحت ۵', 'استراحت ۱۵'];
  protected readonly chosen = computed(() => MODES.indexOf(this.tool.mode()));
  protected readonly label = computed(() => LABELS[this.tool.mode()]);
  /** Of the current round, those that are done. */
  protected readonly done = computed(() => this.tool.session() % ROUNDS);
  protected readonly rounds = Array.from({ length: ROUNDS }, (_, i) => i);

  /** Also for the tab that is chosen already: its phase begins anew. */
  protected choose(tab: number) {
    this.tool.setMode(MODES[tab]!);
  }
}
