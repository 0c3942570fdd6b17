/*
 * Frames the routed screen with navigation bar, sidebar and bottom navigation, and fetches the
 * frame's overlays as a lazy part. It also lends its scrolling element to the scroll memory for as
 * long as it lives.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { SplashController } from '#app/core/splash-controller';
import { LazyPart, lazyPart } from '#app/shared/widgets/lazy-part/lazy-part';
import { BottomNav } from '../bottom-nav/bottom-nav';
import { Navbar } from '../navbar/navbar';
import { Sidebar } from '../sidebar/sidebar';

/**
 * What stands around every screen of a signed-in user. It brings no padding: a screen keeps its own distance
 * from the edges.
 */
@Component({
  selector: 'app-shell',
  imports: [BottomNav, LazyPart, Navbar, RouterOutlet, Sidebar],
  templateUrl: './shell.html',
  styleUrl: './shell.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Shell {
  private readonly scroller = viewChild<ElementRef<HTMLElement>>('scroller');

  protected readonly isStarted = inject(SplashController).done;
  protected readonly overlays = lazyPart(
    () => import('./frame-overlays'),
    module => module.FrameOverlays,
  );

  constructor() {
    const scrollMemory = inject(ScrollMemory);
    // The element doesn't exist before the first render. The service is injected outside the
    // callback, which has no injection context.
    afterNextRender(() => scrollMemory.attach(this.scroller()?.nativeElement ?? null));
    // Lets go of the element, which would otherwise be held after the frame is gone.
    inject(DestroyRef).onDestroy(() => scrollMemory.attach(null));
  }
}
