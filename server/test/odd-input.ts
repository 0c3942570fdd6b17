/*
 * Finds out what inputs a server takes, and makes values to try on it. listEntryPoints wraps the
 * routes and hubs of each subsystem, so its maps stay empty until a server starts and declares
 * them. The shapes in them are JSON Schema, from which plausible builds a value that should be
 * taken. spoiled then turns such a value into copies with one odd part each.
 */
import { afterAll } from 'vitest';
import * as z from 'zod';
import type { Api } from '../core/api';
import { subsystems } from '../subsystems';

interface Shape {
  type?: string;
  properties?: Record<string, Shape>;
  items?: Shape | false;
  prefixItems?: Shape[];
  anyOf?: Shape[];
  oneOf?: Shape[];
  enum?: unknown[];
  const?: unknown;
  format?: string;
  pattern?: string;
  minimum?: number;
  minItems?: number;
  maxLength?: number;
}

export interface Route {
  method: string;
  url: string;
  isOpen: boolean;
  params: Shape;
  query: Shape;
  body: Shape;
}
export interface HubCall {
  hub: string;
  name: string;
  args: Shape;
}

/**
 * The input side is what a caller sends, before defaults and transforms. What JSON Schema can't
 * express becomes an empty shape instead of an error, and so does a missing schema; plausible
 * gives undefined for both.
 */
const shapeOf = (schema: unknown): Shape =>
  schema ? (z.toJSONSchema(schema as z.ZodType, { io: 'input', unrepresentable: 'any' }) as Shape) : {};

/** Every route and hub method, as the first server that starts from now on declares them. */
export function listEntryPoints() {
  const routes = new Map<string, Route>();
  const calls = new Map<string, HubCall>();
  for (const subsystem of subsystems) {
    const { routes: serve, hubs = {} } = subsystem;
    // The subsystem objects are shared within the process, so the wrappers would otherwise outlive
    // these tests. As this registers a hook, the function must be called while vitest collects
    // tests.
    afterAll(() => void Object.assign(subsystem, { routes: serve, hubs }));
    subsystem.routes = (api: Api, context) => {
      // The hook only hears of routes declared after it, so it must be added before serve runs.
      // Fastify can add a HEAD route to a GET one by itself, and those are left out.
      api.addHook('onRoute', ({ method, url, config, schema = {} }) => {
        if (method === 'HEAD') return;
        const { params, querystring, body } = schema;
        routes.set(`${String(method)} ${url}`, {
          method: String(method),
          url: url.replace('/api/v1', ''),
          isOpen: config?.open === true,
          params: shapeOf(params),
          query: shapeOf(querystring),
          body: shapeOf(body),
        });
      });
      serve?.(api, context);
    };
    subsystem.hubs = Object.fromEntries(
      Object.entries(hubs).map(([hub, create]) => [
        hub,
        (context, users) => {
          const rules = create(context, users);
          for (const [name, declared] of Object.entries(rules.methods ?? {})) {
            calls.set(`${hub}.${name}`, { hub, name, args: shapeOf(declared.arguments) });
          }
          return rules;
        },
      ]),
    );
  }
  return { routes, calls };
}

/** A minute of study. */
const START = '2026-12-26T07:00:00Z';
const END = '2026-12-26T07:01:00Z';
const DAY = '2026-12-26';
/**
 * The first that matches a pattern is taken, so the order counts.
 */
const PATTERNED = ['#112233', 'fa', 'ocean', '09:30', DAY, '12345', 'sara_k', 'QUJD'];

/** What a schema wants of these fields can't be read off it. */
const KNOWN: Record<string, unknown> = {
  icon: 'target',
  color: '#7c4dff',
  durationDays: 3,
  subject: 'ریاضی',
  firstName: 'سارا',
  lastName: 'کریمی',
};

/** A value that the schema most likely takes, with this text wherever it holds free text, and these ids by turns. */
export function plausible(shape: Shape, text: string, nextId: () => string): unknown {
  const inner = (part: Shape) => plausible(part, text, nextId);
  if (shape.const !== undefined) return shape.const;
  if (shape.enum) return shape.enum[0];
  // The first alternative stands for them all. For a nullable field that is usually the real type,
  // not null.
  const choice = (shape.anyOf ?? shape.oneOf)?.[0];
  if (choice) return inner(choice);
  if (shape.prefixItems) return shape.prefixItems.map(inner);
  if (shape.type === 'array') {
    // At least one element, even where none is required, so that spoiled has something inside the
    // array to replace.
    return Array.from({ length: Math.max(1, shape.minItems ?? 0) }, () => inner(shape.items || {}));
  }
  if (shape.type === 'object') {
    const fields = Object.entries(shape.properties ?? {});
    return Object.fromEntries(
      fields.map(([key, part]) => {
        // An end lies a minute after START, so that a range isn't empty or reversed. Names like
        // "endsAt" match by their beginning, "to" only as a whole.
        const isEnd = /^end|^to$/.test(key) && part.format === 'date-time';
        if (key.endsWith('Url')) return [key, null];
        return [key, key in KNOWN ? KNOWN[key] : isEnd ? END : inner(part)];
      }),
    );
  }
  if (shape.type === 'boolean') return false;
  // No minimum or one of 0 gives 1, a minimum of 5 gives 5.
  if (shape.type === 'integer' || shape.type === 'number') return Math.max(1, shape.minimum ?? 1);
  if (shape.type !== 'string') return undefined;
  if (shape.format === 'uuid') return nextId();
  if (shape.format === 'date') return DAY;
  if (shape.format === 'date-time') return START;
  // For ^\d{5}$ this finds "12345". Without a pattern or a match, the free text is used, cut to
  // the longest length allowed.
  const known = shape.pattern && PATTERNED.find(each => new RegExp(shape.pattern!, 'u').test(each));
  return known || text.slice(0, shape.maxLength);
}

/** All copies of a value in which one leaf, or the whole, is replaced by the odd one. */
export function* spoiled(value: unknown, odd: unknown): Generator<unknown> {
  // For { a: 1, b: [2] } and null this yields null, { a: null, b: [2] }, { a: 1, b: null } and {
  // a: 1, b: [null] }. The value itself is never changed, but the copies share their untouched
  // parts with it.
  yield odd;
  if (typeof value !== 'object' || value === null) return;
  for (const [key, inner] of Object.entries(value)) {
    for (const changed of spoiled(inner, odd)) {
      yield Array.isArray(value)
        ? value.map((each, index) => (String(index) === key ? changed : (each as unknown)))
        : { ...value, [key]: changed };
    }
  }
}
