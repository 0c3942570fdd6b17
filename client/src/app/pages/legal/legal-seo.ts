/*
 * Sets the tab title, the description, the Open Graph tags and the canonical link for one legal
 * document. apply looks up the texts and the path by key, writes the tags, then hands the full
 * address to pointTo. Only the canonical link is put back when the DestroyRef ends; the title and
 * tags stay as written.
 */
import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { Meta, Title } from '@angular/platform-browser';
import { legalPages } from '#contract/rules/pages/legal';
import type { LegalDocKey } from '#app/legal/documents/legal-document';
import { legalPaths } from '#app/legal/documents/legal-tables';
import { siteUrl } from '#app/legal/public/contact-info';

/** Tells search engines and shared links what the page is, and gives the canonical link back afterwards. */
@Injectable()
export class LegalSeo {
  private readonly document = inject(DOCUMENT);
  private readonly title = inject(Title);
  private readonly meta = inject(Meta);
  private readonly destroy = inject(DestroyRef);

  apply(key: LegalDocKey) {
    const { title, description } = legalPages[key];
    const address = siteUrl + legalPaths[key];
    this.title.setTitle(title);
    this.meta.updateTag({ name: 'description', content: description });
    this.meta.updateTag({ property: 'og:title', content: title });
    this.meta.updateTag({ property: 'og:description', content: description });
    this.meta.updateTag({ property: 'og:url', content: address });
    this.pointTo(address);
  }

  private pointTo(address: string) {
    const { head } = this.document;
    const link = head.querySelector<HTMLLinkElement>('link[rel="canonical"]') ?? this.newLink();
    // Read as an attribute and before the new address is written: null then marks a link without
    // an href, such as one from newLink, which is removed at the end instead of restored.
    const before = link.getAttribute('href');
    link.href = address;
    this.destroy.onDestroy(() => {
      if (before) link.href = before;
      else link.remove();
    });
  }

  private newLink(): HTMLLinkElement {
    const link = this.document.createElement('link');
    link.rel = 'canonical';
    this.document.head.append(link);
    return link;
  }
}
