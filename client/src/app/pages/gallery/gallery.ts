import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { Appearance } from './sections/appearance';
import { Buttons } from './sections/buttons';
import { Choices } from './sections/choices';
import { Dialogs } from './sections/dialogs';
import { Fields } from './sections/fields';
import { Headers } from './sections/headers';
import { Icons } from './sections/icons';
import { Movement } from './sections/movement';
import { People } from './sections/people';
import { Rows } from './sections/rows';
import { Seasons } from './sections/seasons';
import { Signs } from './sections/signs';
import { States } from './sections/states';
import { Timer } from './sections/timer';

/** Everything that screens are put together from, in every state. Only in development builds. */
@Component({
  selector: 'app-gallery',
  imports: [
    Appearance,
    Buttons,
    Choices,
    Dialogs,
    Fields,
    Headers,
    Icons,
    Movement,
    PageHeader,
    People,
    Rows,
    Seasons,
    Signs,
    States,
    Timer,
  ],
  templateUrl: './gallery.html',
  styleUrl: './gallery.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Gallery {}
