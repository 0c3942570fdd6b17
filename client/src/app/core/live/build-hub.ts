import type { HubConnection } from '@microsoft/signalr';
import { jitteredDelay } from './jittered-delay';
import { reconnectDelays } from './restarts';

interface Patience {
  /** How often a lost connection is tried again before it closes. */
  tries?: number;
  serverTimeout?: number;
  keepAlive?: number;
}

/** A connection that is yet to be started. The client behind it is loaded only now. */
export async function buildHub(
  url: string,
  accessTokenFactory: () => Promise<string>,
  { tries = Infinity, serverTimeout = 30_000, keepAlive = 15_000 }: Patience = {},
): Promise<HubConnection> {
  const { HubConnectionBuilder, LogLevel } = await import('@microsoft/signalr');
  return new HubConnectionBuilder()
    .withUrl(url, { accessTokenFactory })
    .withAutomaticReconnect({
      nextRetryDelayInMilliseconds: ({ previousRetryCount: tried }) =>
        tried < tries ? jitteredDelay(reconnectDelays, tried) : null,
    })
    .configureLogging(LogLevel.Warning)
    .withServerTimeout(serverTimeout)
    .withKeepAliveInterval(keepAlive)
    .build();
}
