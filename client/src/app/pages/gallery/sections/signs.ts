/*
 * A gallery section made of template and styles alone, with no state.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'app-gallery-signs',
  templateUrl: './signs.html',
  styleUrls: ['./section.css', './signs.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Signs {}
