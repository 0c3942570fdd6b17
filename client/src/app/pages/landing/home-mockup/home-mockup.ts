import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';

/** A still picture of the home screen in a phone. All its texts and figures are samples. */
@Component({
  selector: 'app-home-mockup',
  templateUrl: './home-mockup.html',
  styleUrl: './home-mockup.css',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HomeMockup {}
