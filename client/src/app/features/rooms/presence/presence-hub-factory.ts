/*
 * Passes the address and token source on to `buildHub`, fixing the tries at five for all callers.
 */
import { Injectable } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import { buildHub } from '#app/core/live/build-hub';

@Injectable({ providedIn: 'root' })
export class PresenceHubFactory {
  create(url: string, accessToken: () => Promise<string>): Promise<HubConnection> {
    return buildHub(url, accessToken, { tries: 5 });
  }
}
