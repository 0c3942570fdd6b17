import type { FastifyContextConfig, FastifyReply, FastifyRequest } from 'fastify';
import type * as z from 'zod';
import type { Endpoint, Endpoints, PathNames } from '#contract/endpoint';
import { editedFieldsHeader } from '#contract/rules/edited-fields';
import type { Api } from './api';
import { check } from './check';
import type { OwnedId } from './owned-id';

/** What checks each part of a request. A path's names may go unchecked: then they are any text. */
type Schemas<Name extends string, Asked extends Endpoint> = {
  [Part in keyof Asked & ('query' | 'body')]-?: z.ZodType;
} & {
  params?: z.ZodType<Record<PathNames<Name>, unknown>>;
  /** Fastify's own: `open` to everybody, `rateLimit`. */
  config?: FastifyContextConfig;
  /**
   * Of a POST that must not be done twice. It runs in a transaction (`answerOnce`), in which its answer is kept for
   * whoever sends the same again. What takes long must hold no transaction: with `long` the route returns the function
   * that stores its answer, and only that runs in it.
   */
  once?: true | 'long';
  /** In bytes, instead of the usual 32 KiB. */
  bodyLimit?: number;
  /** For the whole record of a form, of which only what was edited there counts. */
  edits?: {
    /** The record as it is now. */
    stored: (asked: OwnedId) => Promise<object | null | undefined>;
    /** Fields that mean nothing without each other, such as a start and its end. */
    together?: string[];
  };
};

type Edits = Schemas<string, Endpoint>['edits'];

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
    ? () => Promise<Buffer>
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
) => Asked['reply'] | Promise<Asked['reply'] | (() => Promise<Asked['reply']>)>;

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
    const { params, config, once, bodyLimit, query, body, edits } = given as Schemas<
      string,
      Required<Endpoint>
    >;
    const checked = !edits && body;
    api.route({
      method,
      url,
      schema: { ...(params && { params }), ...(query && { querystring: query }), ...(checked && { body }) },
      ...((config || once) && { config: { ...config, ...(once && { once }) } }),
      ...(bodyLimit && { bodyLimit }),
      handler: (request, reply) => {
        const run = () => handler(request as never, reply);
        return edits ? editInTurn(request, edits, body, run) : run();
      },
    });
  };
}

/**
 * Another device may have changed what this form only shows. Edits of one thing go one after the other, so that each
 * begins with what the one before has stored.
 */
function editInTurn(
  request: FastifyRequest,
  { stored, together }: NonNullable<Edits>,
  schema: z.ZodType,
  edit: () => unknown,
) {
  const { userId, headers, server } = request;
  const { id = userId } = request.params as { id?: string };
  return server.inTransaction(async tx => {
    await tx`select pg_advisory_xact_lock(hashtextextended(${id}, 0))`;
    const edited = headers[editedFieldsHeader];
    const now = typeof edited === 'string' && (await stored({ userId, id }));
    if (now && typeof request.body === 'object') {
      const text = JSON.stringify(now);
      server.limits.countText(userId, Buffer.byteLength(text)); // it is written anew, however little was sent
      const arrived = JSON.parse(text) as object; // with its dates as a client sends them
      request.body = withEdits(arrived, request.body ?? {}, edited.split(','), together);
    }
    request.body = check(schema, request.body);
    return edit();
  });
}

/** The stored record with what was edited. Of fields that stand `together` all count as edited when one is. */
function withEdits(stored: object, sent: object, edited: string[], together: string[] = []): object {
  const names = new Set(edited.some(name => together.includes(name)) ? [...edited, ...together] : edited);
  const only = (record: object, isEdited: boolean) =>
    Object.entries(record).filter(([name]) => names.has(name) === isEdited);
  return Object.fromEntries([...only(stored, false), ...only(sent, true)]);
}
