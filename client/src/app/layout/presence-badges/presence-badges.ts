/*
 * Shows the numbers of people online and studying from the presence service, and a hint that
 * closes by itself. Watching starts once the splash is done and ends with the component, through
 * the effect's cleanup.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { toPersianDigits } from '#contract/rules/digits';
import { SplashController } from '#app/core/splash-controller';
import { PresenceService } from '#app/features/rooms/presence/presence-service';

const HINT_MS = 3_200;
const UNKNOWN = '–';

/** How many people are online, and how many of them study right now. */
@Component({
  selector: 'app-presence-badges',
  templateUrl: './presence-badges.html',
  styleUrl: './presence-badges.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PresenceBadges {
  private readonly service = inject(PresenceService);
  protected readonly connected = this.service.connected;
  /**
   * The dash stands in only while no number is known; a real 0 is shown as a number.
   */
  protected readonly online = computed(() => toPersianDigits(this.service.presence()?.online ?? UNKNOWN));
  protected readonly studying = computed(() => toPersianDigits(this.service.presence()?.studying ?? UNKNOWN));
  protected readonly hintOpen = signal(false);

  constructor() {
    const splash = inject(SplashController);
    // Untracked, so signals read inside watch() can't restart it.
    effect(stop => {
      if (splash.done()) stop(untracked(() => this.service.watch())); // the first screen doesn't wait for it
    });
    // The cleanup drops the timer when the hint is closed by hand, so a hint opened again gets its
    // full 3200 ms.
    effect(stop => {
      if (!this.hintOpen()) return;
      const timer = setTimeout(() => this.hintOpen.set(false), HINT_MS);
      stop(() => clearTimeout(timer));
    });
  }

  protected toggleHint() {
    this.hintOpen.update(open => !open);
  }
}
