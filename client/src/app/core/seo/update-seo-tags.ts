/*
 * After each completed navigation, writes the page's address and its robots rule into the document
 * head. `updateSeoTags` has to be called in an injection context, and its subscription then serves
 * all later navigations.
 */
import { DOCUMENT, inject } from '@angular/core';
import { Meta } from '@angular/platform-browser';
import { NavigationEnd, Router } from '@angular/router';
import { publicPages } from '#contract/rules/public-pages';
import { environment } from '../environment';

/** From now on every page tells search engines its one address, and whether to list it. */
export function updateSeoTags() {
  const { head } = inject(DOCUMENT);
  const meta = inject(Meta);
  inject(Router).events.subscribe(event => {
    if (!(event instanceof NavigationEnd)) return;
    // `/a?b=1#c` becomes `/a`, so variants of a page share one address; an empty path becomes `/`.
    const path = event.urlAfterRedirects.split(/[?#]/)[0] || '/';
    const address = environment.webUrl + path;
    canonicalLink(head).href = address;
    meta.updateTag({ property: 'og:url', content: address });
    meta.updateTag({
      name: 'robots',
      content: publicPages.includes(path)
        ? 'index, follow, max-image-preview:large, max-snippet:-1'
        : 'noindex, nofollow',
    });
  });
}

/**
 * Reuses a link that is already in the head, so that repeated navigations do not pile up canonical
 * links.
 */
function canonicalLink(head: HTMLHeadElement): HTMLLinkElement {
  const link = head.querySelector<HTMLLinkElement>('link[rel="canonical"]');
  if (link) return link;
  const made = head.ownerDocument.createElement('link');
  made.rel = 'canonical';
  head.append(made);
  return made;
}
