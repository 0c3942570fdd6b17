import { inject } from '@angular/core';
import { Meta, Title } from '@angular/platform-browser';
import type { PageText } from '#contract/rules/pages/page-text';
import { siteUrl } from './contact-info';

/** Tells search engines and shared links what a public page is. Call it where you may inject. */
export function setPageTags({ title, description, path }: PageText) {
  const meta = inject(Meta);
  inject(Title).setTitle(title);
  meta.updateTag({ name: 'description', content: description });
  meta.updateTag({ property: 'og:title', content: title });
  meta.updateTag({ property: 'og:description', content: description });
  meta.updateTag({ property: 'og:url', content: siteUrl + path });
}
