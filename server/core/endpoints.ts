import type { FastifyContextConfig, FastifyReply, FastifyRequest } from 'fastify';
import type * as z from 'zod';
import type { Endpoint, Endpoints, PathNames } from '#contract/endpoint';
import type { Api } from './api';

/** What checks each part of a request. A path's names may go unchecked: then they are any text. */
type Schemas<Name extends string, Asked extends Endpoint> = {
  [Part in keyof Asked & ('query' | 'body')]-?: z.ZodType<Asked[Part]>;
} & {
  params?: z.ZodType<Record<PathNames<Name>, unknown>>;
  /** Fastify's own: `open` to everybody, `rateLimit`. */
  config?: FastifyContextConfig;
  /** In bytes, instead of the usual 1 MiB. */
  bodyLimit?: number;
};

type Output<Given, Part extends string, Otherwise = undefined> =
  Given extends Record<Part, z.ZodType> ? z.output<Given[Part]> : Otherwise;

type Request<Name extends string, Given> = Omit<FastifyRequest, 'params' | 'query' | 'body'> & {
  params: Output<Given, 'params', Record<PathNames<Name>, string>>;
  query: Output<Given, 'query'>;
  body: Output<Given, 'body'>;
};

type Handler<Name extends string, Asked extends Endpoint, Given> = (
  request: Request<Name, Given>,
  reply: FastifyReply,
) => Asked['reply'] | Promise<Asked['reply']>;

/**
 * Returns the function that serves the endpoints of a subsystem, each with the schemas of its input:
 * `serve('PUT /notes/:id', { params: NoteAddress, body: NoteRequest }, ({ userId, params, body }) => …)`.
 */
export function endpoints<List extends Endpoints<List>>(api: Api) {
  return <Name extends keyof List & string, const Given extends Schemas<Name, List[Name]>>(
    name: Name,
    given: Given,
    handler: Handler<Name, List[Name], Given>,
  ) => {
    const [method = '', url = ''] = name.split(' ');
    const { params, config, bodyLimit, query, body } = given as Schemas<string, Required<Endpoint>>;
    api.route({
      method,
      url,
      schema: { ...(params && { params }), ...(query && { querystring: query }), ...(body && { body }) },
      ...(config && { config }),
      ...(bodyLimit && { bodyLimit }),
      handler: (request, reply) => handler(request as never, reply),
    });
  };
}
