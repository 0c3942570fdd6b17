/*
 * Stands at the end of a PagedPeople list, loads more as it is approached, and tries a failed page
 * again once the phone is back online.
 */
import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import type { PagedPeople } from '#app/features/social/paged-people';
import { growAtEnd } from '#app/shared/widgets/list-end/grow-at-end';
import { PeoplePlaceholder } from './people-placeholder';

/** Below a list of people: brings more of them when it comes near, and says why there are none. */
@Component({
  selector: 'app-people-end',
  imports: [PeoplePlaceholder],
  templateUrl: './people-end.html',
  styleUrl: './people-end.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PeopleEnd {
  readonly list = input.required<PagedPeople>();

  constructor() {
    const { online } = inject(NativeBridgeService);
    // Gets the input signal itself, as a required input has no value yet in the constructor.
    growAtEnd(this.list);
    // Remembers the last state, so only the change from offline to online counts.
    let wasOnline = online();
    effect(() => {
      const isBack = online() && !wasOnline;
      wasOnline = online();
      // Untracked, so the effect depends on the connection alone and a new error doesn't run it
      // again.
      if (isBack) untracked(() => this.list().moreError() && this.list().loadMore());
    });
  }
}
