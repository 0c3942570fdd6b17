/*
 * Puts the navbar together from a logo-ready icon set, router links and self-contained widgets;
 * the class stays empty because parts such as the bell and the presence badges inject their own
 * services.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icon } from '#app/shared/widgets/icon/icon';
import { InstallButton } from '../install/install-button';
import { NotificationBell } from '../notification-bell/notification-bell';
import { PresenceBadges } from '../presence-badges/presence-badges';
import { ProfileProgress } from '../profile-progress/profile-progress';

@Component({
  selector: 'app-navbar',
  imports: [Icon, InstallButton, NotificationBell, PresenceBadges, ProfileProgress, RouterLink],
  templateUrl: './navbar.html',
  styleUrl: './navbar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Navbar {}
