/*
 * Lists the shared navigation entries beside the user's name and initial, and offers to sign out.
 * The name follows the session's user signal, and the initial follows the name.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { type IsActiveMatchOptions, RouterLink, RouterLinkActive } from '@angular/router';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { Icon } from '#app/shared/widgets/icon/icon';
import { sidebarEntries } from '../navigation/destinations';

/** The main navigation of wide screens. */
@Component({
  selector: 'app-sidebar',
  imports: [Icon, RouterLink, RouterLinkActive],
  templateUrl: './sidebar.html',
  styleUrl: './sidebar.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'sidebar' },
})
export class Sidebar {
  private readonly session = inject(AuthSessionService);

  protected readonly navItems = sidebarEntries;
  /** A section is also where its inner pages are, whatever they were asked for. */
  protected readonly match: IsActiveMatchOptions = {
    paths: 'subset',
    queryParams: 'ignored',
    matrixParams: 'ignored',
    fragment: 'ignored',
  };
  /**
   * With one name missing, `trim` removes the leftover space; with both missing the general word
   * stands in.
   */
  protected readonly userName = computed(() => {
    const { firstName = '', lastName = '' } = this.session.user() ?? {};
    return `${firstName} ${lastName}`.trim() || 'کاربر';
  });
  /**
   * Spreading splits by code points, so a character outside the basic plane isn't cut in half. The
   * name is never empty, so there is a first one.
   */
  protected readonly initial = computed(() => [...this.userName()][0]);

  protected signOut() {
    return this.session.signOut();
  }
}
