import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

const dots = 'M9 8.8l1 1-1 1-1-1zM15 8.8l1 1-1 1-1-1z';
const straight = 'M9 15.5h6';
/** Eyes and mouth, from the worst mood to the best. */
const faces = [
  `${dots}M8.5 16.3c1-1.3 2.2-1.9 3.5-1.9s2.5.6 3.5 1.9`,
  `M8 10h2M14 10h2${straight}`,
  `${dots}${straight}`,
  `${dots}M8.5 14.4c1 1.3 2.2 1.9 3.5 1.9s2.5-.6 3.5-1.9`,
  `${dots}M8 14h8c-.4 2.1-2 3.4-4 3.4S8.4 16.1 8 14z`,
];

/** A mood from 1 to 5 as a face, in the colour of the text around it. */
@Component({
  selector: 'app-mood-face',
  template: `<svg viewBox="0 0 24 24" aria-hidden="true">
    <circle cx="12" cy="12" r="9.5" />
    <path [attr.d]="face()" />
  </svg>`,
  styleUrl: './mood-face.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MoodFace {
  readonly mood = input.required<number>();
  protected readonly face = computed(() => faces[this.mood() - 1]);
}
