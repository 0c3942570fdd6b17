/*
 * Shows how many rooms are open, how many have people in them and how many people are online. The
 * room list is requested through `loading`, while the number online comes from the presence
 * service, so either can be known without the other. The computed values turn both into short
 * texts and one spoken label. Presence is watched for as long as the widget lives.
 */
import { ChangeDetectionStrategy, Component, computed, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { RouterLink } from '@angular/router';
import { MAX_CROWDED } from '#contract/rules/room';
import { loading } from '#app/core/api/loading';
import { AppearanceService } from '#app/core/appearance/appearance-service';
import { revalidation } from '#app/core/revalidation';
import { PresenceService } from '#app/features/rooms/presence/presence-service';
import { faNumber } from '#app/features/rooms/room-display';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { Icon } from '#app/shared/widgets/icon/icon';

/** The server lists only so many. */
const count = (rooms: number) => faNumber(rooms) + (rooms < MAX_CROWDED ? '' : '+');

/** How many study rooms are open. It comes alive while anybody is online, and leads to the rooms. */
@Component({
  selector: 'app-rooms-widget',
  imports: [Icon, RouterLink],
  templateUrl: './rooms-widget.html',
  styleUrl: './rooms-widget.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomsWidget {
  private readonly presence = inject(PresenceService);
  private readonly api = inject(RoomsApi);
  protected readonly rooms = loading({ ask: () => this.api.getRooms() });
  private readonly all = this.rooms.data;
  /**
   * An empty list is still an answer and gives a zero; the dash appears only while there is no
   * list.
   */
  protected readonly total = computed(() => {
    const rooms = this.all();
    return rooms ? count(rooms.length) : '–';
  });
  /**
   * Counted within the list received, so it can't exceed the listed rooms.
   */
  protected readonly liveRooms = computed(
    () => this.all()?.filter(({ onlineCount }) => onlineCount > 0).length ?? 0,
  );
  protected readonly online = computed(() => this.presence.presence()?.online ?? 0);
  protected readonly still = inject(AppearanceService).reduceMotion;

  protected readonly people = [1, 2, 3, 4];
  /**
   * Parts that aren't known are left out rather than told as 0. Three rooms, one of them live, and
   * 15 people online give three parts; without presence the last one drops out.
   */
  protected readonly cardLabel = computed(() => {
    if (!this.all()) return 'اتاق‌های مطالعه. ورود به اتاق‌ها';
    const parts = [`${this.total()} اتاق باز`];
    if (this.liveRooms() > 0) parts.push(`${count(this.liveRooms())} اتاق همین حالا فعال`);
    if (this.presence.presence()) parts.push(`${faNumber(this.online())} نفر آنلاین`);
    return `اتاق‌های مطالعه — ${parts.join('، ')}. ورود به اتاق‌ها`;
  });

  constructor() {
    // Asks again just while no list is held. An empty array is truthy, so having no rooms doesn't
    // cause a reload. `takeUntilDestroyed` without an argument needs the constructor's injection
    // context.
    revalidation.pipe(takeUntilDestroyed()).subscribe(() => this.all() || this.rooms.reload());
    // `watch` starts at once and returns the function that stops it, which runs when the widget is
    // destroyed.
    inject(DestroyRef).onDestroy(this.presence.watch());
  }
}
