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
import { ScrollMemory } from '../../core/navigation/scroll-memory';
import { BottomNav } from '../bottom-nav/bottom-nav';
import { Navbar } from '../navbar/navbar';
import { Sidebar } from '../sidebar/sidebar';

/**
 * What stands around every screen of a signed-in user. It brings no padding: a screen keeps its own distance
 * from the edges.
 */
@Component({
  selector: 'app-shell',
  imports: [BottomNav, Navbar, RouterOutlet, Sidebar],
  templateUrl: './shell.html',
  styleUrl: './shell.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Shell {
  private readonly scroller = viewChild<ElementRef<HTMLElement>>('scroller');

  constructor() {
    const scrollMemory = inject(ScrollMemory);
    afterNextRender(() => scrollMemory.attach(this.scroller()?.nativeElement ?? null));
    inject(DestroyRef).onDestroy(() => scrollMemory.attach(null));
  }
}
