import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';
import { Reveal } from '#app/shared/motion/reveal';
import { Xp } from '#app/shared/widgets/xp/xp';

/** Rooms with voice, the arena and the coach, each as words beside a sample screen. */
@Component({
  selector: 'app-showcase',
  imports: [Reveal, Xp],
  templateUrl: './showcase.html',
  styleUrls: ['./showcase.css', './room-phone.css', './arena-phone.css', './coach-phone.css', './narrow.css'],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Showcase {}
