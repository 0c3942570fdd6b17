/*
 * Lets one sheet switch between a user's followers and the people the user follows. The kind model
 * drives it: choose() sets it from a tab's index, and the chosen index, the loader and the empty
 * text are computed from it, so they change together. Rows come from SocialService through the
 * loader, which PeopleWindow calls page by page.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, model, output } from '@angular/core';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { SocialService } from '../social-service';
import type { PeopleKind } from './people-kind';
import { PeopleList } from './people-list';
import type { PageLoader } from './people-window';

/**
 * The order ties a tab's index to its kind and has to match names: index 1 is 'following' in both.
 */
const KINDS: readonly PeopleKind[] = ['followers', 'following'];

const emptyTexts = {
  followers: { own: 'هنوز دنبال‌کننده‌ای نداری.', other: 'هنوز دنبال‌کننده‌ای ندارد.' },
  following: { own: 'هنوز کسی را دنبال نکرده‌ای.', other: 'هنوز کسی را دنبال نکرده است.' },
};

/** Who follows a user, and whom they follow. */
@Component({
  selector: 'profile-people-sheet',
  imports: [PeopleList, Sheet, Tabs],
  templateUrl: './people-sheet.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PeopleSheet {
  readonly userId = input.required<string>();
  readonly kind = model<PeopleKind>('followers');
  /** The lists are the signed-in user's. */
  readonly own = input(true);
  readonly closed = output();
  /** The id of somebody who was tapped. */
  readonly picked = output<string>();
  private readonly social = inject(SocialService);
  protected readonly names = ['دنبال‌کننده‌ها', 'دنبال‌شونده‌ها'];
  protected readonly chosen = computed(() => KINDS.indexOf(this.kind()));

  protected readonly loader = computed<PageLoader>(() => {
    // Read outside the returned function, so that the computed tracks both and each loader stays
    // bound to one user and kind. PeopleList restarts on its key alone; a new loader by itself
    // fetches nothing.
    const [id, kind] = [this.userId(), this.kind()];
    return (page, size) =>
      kind === 'followers'
        ? this.social.getFollowers(id, page, size)
        : this.social.getFollowing(id, page, size);
  });
  protected readonly emptyText = computed(() => emptyTexts[this.kind()][this.own() ? 'own' : 'other']);

  protected choose(index: number) {
    this.kind.set(KINDS[index]!);
  }
}
