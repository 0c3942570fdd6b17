import { inject } from '@angular/core';
import { Meta, Title } from '@angular/platform-browser';
import { siteUrl } from './contact-info';

interface PageTags {
  title: string;
  description: string;
  /** Where the page lives, from its first slash on. */
  path: string;
}

/** Tells search engines and shared links what a public page is. Call it where you may inject. */
export function setPageTags({ title, description, path }: PageTags) {
  const meta = inject(Meta);
  inject(Title).setTitle(title);
  meta.updateTag({ name: 'description', content: description });
  meta.updateTag({ property: 'og:title', content: title });
  meta.updateTag({ property: 'og:description', content: description });
  meta.updateTag({ property: 'og:url', content: siteUrl + path });
}
