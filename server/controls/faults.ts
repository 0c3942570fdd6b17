import type { FastifyReply, FastifyRequest } from 'fastify';
import { setTimeout as sleep } from 'node:timers/promises';
import type { output } from 'zod';
import type { Fault } from '#contract/controls';
import { Refusal } from '../core/refusal';

type Rule = output<typeof Fault> & { client: string | undefined };

/** Delays and refuses the next requests of a path, for the one browser that asked for it. */
export class Faults {
  private rules: Rule[] = [];

  add(rule: output<typeof Fault>, request: FastifyRequest) {
    this.rules.push({ ...rule, client: clientOf(request) });
  }

  readonly apply = async (request: FastifyRequest, reply: FastifyReply) => {
    const rule = this.rules.find(
      ({ path, method, client, times }) =>
        times > 0 &&
        request.url.split('?')[0] === `/api/v1${path}` &&
        (!method || method === request.method) &&
        client === clientOf(request),
    );
    if (!rule) return;
    rule.times--;
    await sleep(rule.delay);
    if (rule.status === 0) {
      reply.hijack();
      request.raw.destroy();
    } else if (rule.status) {
      void reply.headers(rule.headers);
      throw new Refusal(rule.status, rule.errorCode, rule.message);
    }
  };
}

/** Tests run side by side on one server; each browser has a cookie of its own. */
const clientOf = ({ headers }: FastifyRequest) => /\btest=([^;]*)/.exec(headers.cookie ?? '')?.[1];
