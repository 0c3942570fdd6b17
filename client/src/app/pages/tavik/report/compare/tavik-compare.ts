import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import type { TavikSnapshot } from '#contract/tavik';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { Fa } from '#app/shared/persian/fa';
import { arrowOf, buildSnapshotTimeline, metricText, plotPath } from '../timeline';

const WIDTH = 320;
const HEIGHT = 150;
const PAD = 18;

/** Several saved reports side by side, and how their numbers have moved. */
@Component({
  selector: 'app-tavik-compare',
  imports: [Fa, Radio, RadioGroup],
  templateUrl: './tavik-compare.html',
  styleUrl: './tavik-compare.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class TavikCompare {
  readonly snapshots = input.required<readonly TavikSnapshot[]>();
  protected readonly timeline = computed(() => buildSnapshotTimeline(this.snapshots()));
  /** The key of the measure that is drawn. */
  protected readonly selected = signal<string | null>(null);
  protected readonly active = computed(() => {
    const { metrics } = this.timeline();
    return metrics.find(({ key }) => key === this.selected()) ?? metrics[0];
  });
  protected readonly plot = computed(() => plotPath(this.active()?.values ?? [], WIDTH, HEIGHT, PAD));
  protected readonly grid = [0.25, 0.5, 0.75].map(share => share * HEIGHT);

  protected readonly text = metricText;
  protected readonly arrow = arrowOf;
  protected readonly percent = (change: number) => metricText(Math.abs(change));
}
