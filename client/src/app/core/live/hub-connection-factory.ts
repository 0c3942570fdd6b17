import { Injectable } from '@angular/core';
import type { HubConnection } from '@microsoft/signalr';
import { jitteredDelay } from './jittered-delay';
import { reconnectDelays } from './restarts';

export interface HubTimeouts {
  /** Before each try to get a lost connection back, in ms, a quarter more or less. The last one repeats. */
  delays?: readonly number[];
  /** How often a lost connection is tried again before it closes. */
  tries?: number;
  serverTimeout?: number;
  keepAlive?: number;
}

/** Makes connections that are yet to be started. The client behind them is loaded only now. */
@Injectable({ providedIn: 'root' })
export class HubConnectionFactory {
  async create(
    url: string,
    accessTokenFactory: () => Promise<string>,
    {
      delays = reconnectDelays,
      tries = Infinity,
      serverTimeout = 30_000,
      keepAlive = 15_000,
    }: HubTimeouts = {},
  ): Promise<HubConnection> {
    const { HubConnectionBuilder, LogLevel } = await import('@microsoft/signalr');
    return new HubConnectionBuilder()
      .withUrl(url, { accessTokenFactory })
      .withAutomaticReconnect({
        nextRetryDelayInMilliseconds: ({ previousRetryCount: tried }) =>
          tried < tries ? jitteredDelay(delays, tried) : null,
      })
      .configureLogging(LogLevel.Warning)
      .withServerTimeout(serverTimeout)
      .withKeepAliveInterval(keepAlive)
      .build();
  }
}
