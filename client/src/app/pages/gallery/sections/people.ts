/*
 * Supplies sample data for avatars, profile covers, rings and XP, so that they can be seen without
 * a real account. The data is fixed in the class, and the covers are put together by a small
 * helper.
 */
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { UiButton } from '#app/shared/widgets/button/button';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { ProfileCover } from '#app/shared/widgets/profile-cover/profile-cover';
import { Ring } from '#app/shared/widgets/ring/ring';
import { Xp } from '#app/shared/widgets/xp/xp';

@Component({
  selector: 'app-gallery-people',
  imports: [ProfileAvatar, ProfileCover, Ring, UiButton, Xp],
  templateUrl: './people.html',
  styleUrls: ['./section.css', './people.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class People {
  protected readonly xp = signal(12_480);
  protected readonly avatars = [
    { key: 'fox', name: 'روباه', gradient: 'linear-gradient(135deg, #FBC77C, #F08A64)', emoji: '🦊' },
  ];
  protected readonly covers = [
    cover('waves', '#0C4A6E, #0E7490', '#67E8F9'),
    cover('rays', '#9A3412, #D97706', '#FDE68A'),
    cover('dots', '#4C1D95, #7C3AED', '#C4B5FD'),
    cover('grid', '#064E3B, #0F766E', '#6EE7B7'),
    cover('stars', '#0B1120, #1E293B', '#FBC77C'),
  ];
}

/**
 * Colors is a comma-separated list that goes into the gradient as it stands: '#0C4A6E, #0E7490'
 * becomes linear-gradient(135deg, #0C4A6E, #0E7490). The pattern's name serves as key and name
 * too.
 */
function cover(pattern: string, colors: string, accent: string) {
  return { key: pattern, name: pattern, gradient: `linear-gradient(135deg, ${colors})`, pattern, accent };
}
