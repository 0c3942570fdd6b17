import { Injectable } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import { jitteredDelay } from '../live/jittered-delay';
import { reconnectDelays } from '../live/restarts';

@Injectable({ providedIn: 'root' })
export class HubConnectionFactory {
  /** A connection that is yet to be started. The client behind it is loaded only now. */
  async create(url: string, accessToken: () => Promise<string>): Promise<HubConnection> {
    const { HubConnectionBuilder, LogLevel } = await import('@microsoft/signalr');
    return new HubConnectionBuilder()
      .withUrl(url, { accessTokenFactory: accessToken })
      .withAutomaticReconnect({
        nextRetryDelayInMilliseconds: ({ previousRetryCount }) =>
          jitteredDelay(reconnectDelays, previousRetryCount),
      })
      .configureLogging(LogLevel.Warning)
      .withServerTimeout(120_000)
      .withKeepAliveInterval(30_000)
      .build();
  }
}
