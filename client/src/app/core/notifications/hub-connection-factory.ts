/*
 * Passes the address and the token source to buildHub, with a server timeout of four times the
 * keep-alive.
 */
import { Injectable } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import { buildHub } from '../live/build-hub';

@Injectable({ providedIn: 'root' })
export class HubConnectionFactory {
  create(url: string, accessToken: () => Promise<string>): Promise<HubConnection> {
    return buildHub(url, accessToken, { serverTimeout: 120_000, keepAlive: 30_000 });
  }
}
