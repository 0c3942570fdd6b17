import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { faNumber } from '#app/features/rooms/room-display';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Readers } from './readers';

/** The head of the screen: how many study right now, and the ways into a room that is not in the list. */
@Component({
  selector: 'rooms-hero',
  imports: [Icon, Readers],
  templateUrl: './rooms-hero.html',
  styleUrl: './rooms-hero.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomsHero {
  readonly studying = input(0);
  readonly invitations = input(0);
  readonly create = output();
  readonly joinByCode = output();
  readonly openInvites = output();

  protected readonly faNumber = faNumber;
  protected readonly liveLabel = computed(() =>
    this.studying() > 0 ? `${faNumber(this.studying())} نفر همین حالا در حال مطالعه‌اند` : null,
  );
  protected readonly invitesLabel = computed(() =>
    this.invitations() > 0 ? `دعوت‌نامه‌ها، ${faNumber(this.invitations())} دعوت تازه` : 'دعوت‌نامه‌ها',
  );
}
