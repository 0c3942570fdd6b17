import { Injectable, type OnDestroy } from '@angular/core';

/** Addresses for pictures that the page holds itself, good until it is left. */
@Injectable()
export class ObjectUrls implements OnDestroy {
  private readonly urls: string[] = [];

  create(picture: Blob): string {
    const url = URL.createObjectURL(picture);
    this.urls.push(url);
    return url;
  }

  ngOnDestroy() {
    this.urls.forEach(url => URL.revokeObjectURL(url));
  }
}
