import type { onRequestAsyncHookHandler } from 'fastify';
import { ClockChange, Fault } from '#contract/controls';
import type { Api } from '../core/api';
import { runDueJobs } from '../core/jobs';
import { Refusal } from '../core/refusal';
import { ownLine } from '../core/request-line';
import type { Context, Subsystem } from '../subsystem';
import { Clock } from './clock';
import { Faults } from './faults';

const LOOPBACK = /^(127\.|::1$|::ffff:127\.)/;

/**
 * Lets browser tests do to the server what life does. Only served when a setting says so, and only to this
 * machine.
 */
export class Controls {
  readonly clock: Clock;
  private readonly faults = new Faults();

  constructor(realTime: () => Date) {
    this.clock = new Clock(realTime);
  }

  /** What each request passes first. */
  readonly gates: onRequestAsyncHookHandler[] = [
    this.faults.apply,
    async (_, reply) => void reply.header('date', this.clock.now().toUTCString()), // by which clients set theirs right
  ];

  async serve(api: Api, subsystems: Subsystem[], context: Context) {
    const line = ownLine({ running: 100, open: 1000 }); // they may have to let go what others wait for
    api.addHook('onRoute', route => {
      route.config = { ...route.config, open: true, duringMaintenance: true, line };
    });
    api.addHook('onRequest', async ({ ip }) => {
      if (!LOOPBACK.test(ip)) throw new Refusal(404, 'System.NotFound', 'پیدا نشد.');
    });

    api.get('/clock', () => this.clock.now());
    api.post('/clock', { schema: { body: ClockChange } }, async ({ body }) => {
      this.clock.change(body);
      await runDueJobs(context);
    });
    api.post('/fault', { schema: { body: Fault } }, async request => this.faults.add(request.body, request));
    for (const { controls } of subsystems) controls?.(api, context);
  }
}
