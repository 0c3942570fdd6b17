import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  output,
  untracked,
} from '@angular/core';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { type PageLoader, PeopleWindow } from './people-window';

/** A list of people that scrolls in a box of its own and may be as long as it likes. */
@Component({
  selector: 'app-people-list',
  imports: [Fa, ProfileAvatar, UiButton],
  templateUrl: './people-list.html',
  styleUrl: './people-list.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PeopleList {
  /** Another key is another list. */
  readonly key = input.required<string>();
  readonly loader = input.required<PageLoader>();
  readonly emptyText = input('فهرست خالی است.');
  /** The id of somebody who was tapped. */
  readonly picked = output<string>();
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly list = new PeopleWindow(
    page => this.host.querySelector<HTMLElement>(`[data-page="${page}"]`)?.offsetHeight ?? 0,
  );

  constructor() {
    effect(() => {
      this.key();
      untracked(() => this.list.start(this.loader()));
    });
    whenLineIsBack(() => this.list.failed() && this.list.loadDown());
    inject(DestroyRef).onDestroy(() => this.list.stop());
  }
}
