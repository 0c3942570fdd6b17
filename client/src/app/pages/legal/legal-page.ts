/*
 * Renders a legal document and keeps its table of contents in step with the reading position.
 * After the first render it applies the page's metadata, starts watching the clauses and jumps to
 * the address's fragment if there is one. From then on the observer sets the active clause and
 * scrolls the contents to its entry. Clicks in the contents only scroll; the active clause changes
 * when the observer reports it.
 */
import { NgTemplateOutlet, ViewportScroller } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { LegalDoc } from '#app/legal/documents/legal-document';
import { legalDocKeys, legalPaths, legalTitles } from '#app/legal/documents/legal-tables';
import { legalFacts } from './legal-facts';
import { BackToTop } from '#app/legal/public/back-to-top';
import { PublicFooter } from '#app/legal/public/public-footer';
import { PublicHeader } from '#app/legal/public/public-header';
import { LegalBody } from '#app/legal/rendering/legal-body';
import { isPlainClick, scrollToAnchor } from '#app/legal/rendering/scroll-to-anchor';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LegalSeo } from './legal-seo';

/** One legal document in full, with a table of contents that follows the reader. */
@Component({
  selector: 'app-legal-page',
  imports: [BackToTop, Fa, Icon, LegalBody, NgTemplateOutlet, PublicFooter, PublicHeader, RouterLink],
  providers: [LegalSeo],
  templateUrl: './legal-page.html',
  styleUrl: './legal-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { dir: 'rtl', lang: 'fa' },
})
export class LegalPage {
  readonly doc = input.required<LegalDoc>();

  protected readonly keys = legalDocKeys;
  protected readonly paths = legalPaths;
  protected readonly titles = legalTitles;
  protected readonly facts = legalFacts;
  protected readonly overallTitle = 'قوانین و مقررات کتاوو';
  protected readonly overallSubtitle =
    'شرایط استفاده از خدمات، سیاست حفظ حریم خصوصی و سیاست استفاده از کوکی‌ها';

  /** The clause the reader is at. */
  protected readonly active = signal<string | null>(null);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroy = inject(DestroyRef);
  private readonly seo = inject(LegalSeo);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly beside = viewChild.required<ElementRef<HTMLElement>>('beside');
  private readonly contents = viewChild.required<ElementRef<HTMLDetailsElement>>('contents');

  constructor() {
    // The fragment is taken once from the snapshot, so this serves the arrival only, not later
    // changes of the address.
    const { fragment } = inject(ActivatedRoute).snapshot;
    inject(ViewportScroller).setOffset([0, 16]); // as the clauses' own scroll margin
    // The required input and the view children cannot be read in the constructor yet. This
    // callback waits for the rendered view and does not run on the server, where there is nothing
    // to scroll or observe.
    afterNextRender(() => {
      this.seo.apply(this.doc().key);
      this.watchClauses();
      // The microtask puts the jump off until this callback has finished.
      if (fragment) queueMicrotask(() => scrollToAnchor(fragment, '', false));
    });
  }

  protected jump(event: MouseEvent, clauseId: string) {
    // Other clicks keep the browser's own handling of the link.
    if (!isPlainClick(event)) return;
    event.preventDefault();
    this.contents().nativeElement.open = false; // first, as the text moves up by its height
    scrollToAnchor(clauseId, '', true);
  }

  protected skipToContent(event: Event) {
    event.preventDefault();
    const content = this.content().nativeElement;
    // Focus moves too, so that the keyboard goes on from the content and not from the header. Its
    // own scrolling is held back, because the next line sets the position, without animation.
    content.focus({ preventScroll: true });
    content.scrollIntoView({ block: 'start', behavior: 'instant' });
  }

  /** The highest clause that enters a band near the top of the screen is the one being read. */
  private watchClauses() {
    // Without the observer the document stays readable, only no clause is marked.
    if (typeof IntersectionObserver === 'undefined') return;
    // The margins cut 10% off the top of the screen and 75% off the bottom, which leaves a band of
    // 15%: from 80 to 200 pixels on a screen 800 high.
    const observer = new IntersectionObserver(
      reports => {
        // Reports cover only clauses whose state has changed. If none of them has entered the
        // band, the last active clause stays marked.
        const [first] = reports
          .filter(report => report.isIntersecting)
          .sort((a, b) => a.boundingClientRect.top - b.boundingClientRect.top);
        if (first) this.markActive(first.target.id);
      },
      { rootMargin: '-10% 0px -75%' },
    );
    // The clauses are collected once, so any rendered later would go unwatched. Each needs an id,
    // as that is what becomes active.
    this.host.querySelectorAll('section.clause').forEach(clause => observer.observe(clause));
    this.destroy.onDestroy(() => observer.disconnect());
  }

  private markActive(clauseId: string) {
    this.active.set(clauseId);
    // Where the contents are longer than the screen, the entry stays in sight.
    const list = this.beside().nativeElement;
    // Matching the end of the link allows for a path before the fragment, and the hash keeps an id
    // from matching a longer one that ends the same.
    const entry = list.querySelector<HTMLElement>(`[href$="#${clauseId}"]`);
    // Setting scrollTop moves the list alone, whereas scrollIntoView could move the page under the
    // reader. An entry at 900 in a list 600 high gives 600; a negative result is taken as 0 by the
    // browser.
    if (entry) list.scrollTop = entry.offsetTop - list.clientHeight / 2;
  }
}
