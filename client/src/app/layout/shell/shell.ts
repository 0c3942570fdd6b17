import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  signal,
  type Type,
  viewChild,
} from '@angular/core';
import { NgComponentOutlet } from '@angular/common';
import { RouterOutlet } from '@angular/router';
import { loadPart } from '#app/core/load-part';
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { SplashController } from '#app/core/splash-controller';
import { BottomNav } from '../bottom-nav/bottom-nav';
import { Navbar } from '../navbar/navbar';
import { Sidebar } from '../sidebar/sidebar';

/**
 * What stands around every screen of a signed-in user. It brings no padding: a screen keeps its own distance
 * from the edges.
 */
@Component({
  selector: 'app-shell',
  imports: [BottomNav, Navbar, NgComponentOutlet, RouterOutlet, Sidebar],
  templateUrl: './shell.html',
  styleUrl: './shell.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Shell {
  private readonly scroller = viewChild<ElementRef<HTMLElement>>('scroller');

  protected readonly overlays = signal<Type<unknown> | null>(null);
  private left = false;

  constructor() {
    const splash = inject(SplashController);
    effect(() => {
      if (splash.done()) void this.loadOverlays();
    });
    const scrollMemory = inject(ScrollMemory);
    afterNextRender(() => scrollMemory.attach(this.scroller()?.nativeElement ?? null));
    inject(DestroyRef).onDestroy(() => {
      this.left = true;
      scrollMemory.attach(null);
    });
  }

  private async loadOverlays() {
    const module = await loadPart(
      () => import('./frame-overlays'),
      () => !this.left,
    );
    if (module) this.overlays.set(module.FrameOverlays);
  }
}
