import type { FastifyContextConfig, FastifyReply, FastifyRequest } from 'fastify';
import type * as z from 'zod';
import type { Endpoint, Endpoints, PathNames } from '#contract/endpoint';
import type { Api } from './api';

/** What checks each part of a request. A path's names may go unchecked: then they are any text. */
type Schemas<Name extends string, Asked extends Endpoint> = {
  [Part in keyof Asked & ('query' | 'body')]-?: z.ZodType;
} & {
  params?: z.ZodType<Record<PathNames<Name>, unknown>>;
  /** Fastify's own: `open` to everybody, `rateLimit`. */
  config?: FastifyContextConfig;
  /** In bytes, instead of the usual 32 KiB. */
  bodyLimit?: number;
};

/** As it arrives: an address holds only text, JSON knows no dates, and of a form the server takes the file. */
type InAddress<Value> = Value extends number | boolean
  ? string
  : Value extends readonly unknown[]
    ? unknown
    : Value;
type InJson<Value> = Value extends Date ? string : Value;
interface Arriving<Asked extends Endpoint> {
  query: { [Key in keyof Asked['query']]: InAddress<Asked['query'][Key]> };
  body: [Asked['body']] extends [FormData]
    ? Buffer
    : { [Key in keyof Asked['body']]: InJson<Asked['body'][Key]> };
}

/** Without what takes anything, such as numbers read from text: it would count as required. */
type Known<Query> = { [Key in keyof Query as unknown extends Query[Key] ? never : Key]: Query[Key] };
interface Accepted<Given extends z.ZodType> {
  query: Known<z.input<Given>>;
  body: z.input<Given>;
}

/** A schema must take all that the contract lets the client send. */
type Taking<Given, Asked extends Endpoint> = {
  [Part in keyof Given & ('query' | 'body')]: Given[Part] extends z.ZodType
    ? [Arriving<Asked>[Part]] extends [Accepted<Given[Part]>[Part]]
      ? Given[Part]
      : z.ZodType<unknown, Arriving<Asked>[Part]>
    : never;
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
    given: Given & Taking<Given, List[Name]>,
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
