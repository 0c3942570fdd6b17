import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { ScrollMemory } from '../../core/navigation/scroll-memory';
import { AuthSessionService } from '../../core/session/auth-session-service';
import { Icon } from '../../shared/widgets/icon/icon';

/** What stands around every page of a signed-in user. */
@Component({
  selector: 'app-shell',
  imports: [Icon, RouterLink, RouterLinkActive, RouterOutlet],
  templateUrl: './frame.html',
  styleUrl: './frame.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Shell {
  private readonly session = inject(AuthSessionService);
  protected readonly user = this.session.user;

  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  constructor() {
    const scrollMemory = inject(ScrollMemory);
    afterNextRender(() => scrollMemory.attach(this.content().nativeElement));
    inject(DestroyRef).onDestroy(() => scrollMemory.attach(null));
  }

  protected signOut() {
    return this.session.signOut();
  }
}
