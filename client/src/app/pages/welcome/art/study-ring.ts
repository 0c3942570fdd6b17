import { ChangeDetectionStrategy, Component } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** A day of study. */
@Component({
  selector: 'study-ring',
  imports: [Icon],
  templateUrl: './study-ring.html',
  styleUrl: './study-ring.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StudyRing {}
