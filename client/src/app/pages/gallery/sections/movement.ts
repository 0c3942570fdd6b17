/*
 * Shows the motion helpers at work, with a switchable progress that also drives a counted number.
 */
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { animatedProgress } from '#app/shared/motion/animated-progress';
import { CountUp } from '#app/shared/motion/count-up';
import { Reveal } from '#app/shared/motion/reveal';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Ring } from '#app/shared/widgets/ring/ring';

@Component({
  selector: 'app-gallery-movement',
  imports: [CountUp, Fa, Icon, Reveal, Ring, UiButton],
  templateUrl: './movement.html',
  styleUrl: './section.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Movement {
  protected readonly running = signal(false);
  /**
   * Takes the signal and not its value, so that it can follow later changes of running.
   */
  protected readonly progress = animatedProgress(this.running);
  /**
   * Rounds down, so 0.5 gives 60 and 0.999 gives 119; 120 appears only when progress reaches 1.
   */
  protected readonly shown = computed(() => Math.floor(120 * this.progress()));
}
