/* eslint-disable @typescript-eslint/no-unused-vars -- the members first, what they do comes next */
import { inject, Injectable, signal } from '@angular/core';
import { PhoneBridge } from './phone-bridge';

export type ShareOutcome = 'shared' | 'cancelled' | 'unavailable' | 'unsupported';
export type ShareImageOutcome = 'file' | 'link' | 'download' | 'failed';

/** What differs between the phone app and the web: the network, the back button, links, sharing. */
@Injectable({ providedIn: 'root' })
export class NativeBridgeService {
  private readonly phone = inject(PhoneBridge);
  readonly isNative = this.phone.isNative;
  readonly platform = this.phone.platform;

  private readonly _online = signal(true);
  private readonly _networkReady = signal(false);
  private readonly _weak = signal(false);
  readonly online = this._online.asReadonly();
  /** Whether the network has been looked at once. */
  readonly networkReady = this._networkReady.asReadonly();
  /** Online, yet several requests in a row got no reply. */
  readonly weak = this._weak.asReadonly();

  async init(): Promise<void> {}
  reportRequest(_answered: boolean): void {}
  async recheckNetwork(): Promise<void> {}
  /** The newest handler is asked first; one that returns true has dealt with the press. Returns what removes it. */
  onBack(_handler: () => boolean): () => void {
    return () => undefined;
  }
  async tap(): Promise<void> {}
  async share(_title: string, _text: string, _url: string): Promise<boolean> {
    return false;
  }
  async shareLink(_title: string, _text: string, _url: string): Promise<ShareOutcome> {
    return 'unavailable';
  }
  async shareFile(_contents: Blob, _name: string, _title: string, _text: string): Promise<ShareOutcome> {
    return 'unsupported';
  }
  async shareImage(
    _image: Blob,
    _name: string,
    _title: string,
    _text: string,
    _url: string,
  ): Promise<ShareImageOutcome> {
    return 'failed';
  }
  download(_contents: Blob, _name: string): boolean {
    return false;
  }
}
