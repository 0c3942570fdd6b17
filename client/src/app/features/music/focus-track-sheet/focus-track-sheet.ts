/*
 * Gives the template the shared FocusMusicPlayer, so the sheet and the rest of the page act on the
 * same music. It keeps no state of its own: closing it writes the player's `listOpen`, and turning
 * the music off goes through the player too.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { toPersianDigits, twoDigits } from '#contract/rules/digits';
import { BuildLater } from '#app/shared/motion/build-later';
import { UiButton } from '#app/shared/widgets/button/button';
import { Backdrop } from '#app/shared/widgets/sheet/backdrop';
import { SheetFrame } from '#app/shared/widgets/sheet/sheet-frame';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { FocusMusicPlayer } from '../focus-music-player';
import { trackTint } from '../focus-track';
import { LevelBars } from '../level-bars/level-bars';
import { PlayerIcon } from '../player-icon/player-icon';

/** All tracks, and every control of the one that plays. Shown while the player's `listOpen` is set. */
@Component({
  selector: 'app-focus-track-sheet',
  imports: [Backdrop, BuildLater, LevelBars, PlayerIcon, SheetFrame, Spinner, UiButton],
  templateUrl: './focus-track-sheet.html',
  styleUrls: ['./focus-track-sheet.css', './now-playing.css', './track-list.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FocusTrackSheet {
  protected readonly player = inject(FocusMusicPlayer);
  /** In seconds. */
  protected readonly step = 10;
  protected readonly color = trackTint;

  /** The music goes on. */
  protected close() {
    this.player.listOpen.set(false);
  }

  protected turnOff() {
    // Also clears `listOpen`, so the sheet goes away together with the music.
    this.player.close();
  }

  protected clock(seconds: number): string {
    // Negative, infinite and NaN times count as 0. 75.9 becomes 75, shown as 1:15 in Persian
    // digits, and an hour reads as 60 minutes.
    const whole = seconds > 0 && Number.isFinite(seconds) ? Math.floor(seconds) : 0;
    return toPersianDigits(`${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`);
  }
}
