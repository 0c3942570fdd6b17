/*
 * Makes a hook that refuses API requests with 503 during maintenance, unless their route is marked
 * by the flag declared here.
 */
import type { FastifyRequest } from 'fastify';
import { Refusal } from '../core/refusal';
import type { LiveConfig } from './live-config';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Answers also while the rest of the server is in maintenance. */
    duringMaintenance?: boolean;
  }
}

export const refuseInMaintenance =
  (config: LiveConfig) =>
  async ({ routeOptions }: FastifyRequest) => {
    const { enabled, message } = config.current.maintenance;
    // `url` is the pattern of the matched route. It is undefined when none matched, and such a
    // request passes.
    if (!enabled || !routeOptions.url?.startsWith('/api/') || routeOptions.config.duringMaintenance) return;
    throw new Refusal(
      503,
      'System.Maintenance',
      message ?? 'کتاوو موقتاً برای به‌روزرسانی در دسترس نیست. کمی بعد دوباره تلاش کنید.',
    );
  };
