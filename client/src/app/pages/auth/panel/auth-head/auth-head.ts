import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Title } from '@angular/platform-browser';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';
import { Icon } from '#app/shared/widgets/icon/icon';
import { AuthFlowService } from '#app/pages/auth/auth-flow-service';

/** The heading of a page or step, which also names the document and is read out. */
@Component({
  selector: 'app-auth-head',
  imports: [Icon],
  templateUrl: './auth-head.html',
  styleUrl: './auth-head.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'auth-head' },
})
export class AuthHead {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  /** The logo stands where there is none. */
  readonly icon = input<'key' | 'phone' | 'lock' | null>(null);
  private readonly document = inject(Title);

  constructor() {
    const flow = inject(AuthFlowService);
    effect(() => {
      const title = this.title();
      untracked(() => {
        this.nameDocument();
        flow.announce(title);
      });
    });
    // The router writes the route's title right after each of these, also when only the query changes.
    inject(Router)
      .events.pipe(
        filter(event => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(() => queueMicrotask(() => this.nameDocument()));
  }

  private nameDocument() {
    this.document.setTitle(`${this.title()} | کتاوو`);
  }
}
