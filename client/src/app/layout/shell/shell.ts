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
import { ScrollMemory } from '#app/core/navigation/scroll-memory';
import { SplashController } from '#app/core/splash-controller';
import { BottomNav } from '../bottom-nav/bottom-nav';
import { Navbar } from '../navbar/navbar';
import { Sidebar } from '../sidebar/sidebar';

const RETRY_MS = 20_000;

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

  constructor() {
    const splash = inject(SplashController);
    effect(() => {
      if (splash.done()) void this.fetchOverlays();
    });
    const scrollMemory = inject(ScrollMemory);
    afterNextRender(() => scrollMemory.attach(this.scroller()?.nativeElement ?? null));
    inject(DestroyRef).onDestroy(() => scrollMemory.attach(null));
  }

  private async fetchOverlays() {
    const module = await import('./frame-overlays').catch(() => null);
    if (module) this.overlays.set(module.FrameOverlays);
    else setTimeout(() => void this.fetchOverlays(), RETRY_MS); // offline, perhaps
  }
}
