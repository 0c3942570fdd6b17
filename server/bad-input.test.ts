import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import type { Sql } from './core/database';
import { listEntryPoints, plausible, spoiled, type Route } from './test/odd-input';
import { startServer } from './test/server';

/** In milliseconds. */
const LONG = 3_600_000;
const SECRET = 'راز سارا';
const NOW = new Date('2026-12-26T08:00:00Z');
const ODD = [null, -1, 1e300, '', '\0', '\ud800', "' or 1=1; --", '۹'.repeat(20_000), []];

const entryPoints = listEntryPoints();

function addressOf({ url }: Route, values: Record<string, unknown>, query: unknown): string {
  const path = url.replaceAll(/:(\w+)/g, (_, name: string) => encode(values[name]));
  const asked = Object.entries(query ?? {}).map(([key, value]) => `${key}=${encode(value)}`);
  return asked.length ? `${path}?${asked.join('&')}` : path;
}

/** Through a buffer, as half a character can't be encoded. */
const encode = (value: unknown) =>
  encodeURIComponent(
    Buffer.from(typeof value === 'string' ? value : JSON.stringify(value ?? null)).toString(),
  );

async function start() {
  const server = await startServer(undefined, () => NOW);
  const ask = async (
    who: { headers?: Record<string, string> },
    route: Route,
    address: string,
    body: unknown,
  ) => {
    const response = await fetch(`${server.address}/api/v1${address}`, {
      method: route.method,
      headers: { ...who.headers, ...(route.method !== 'GET' && { 'content-type': 'application/json' }) },
      ...(route.method !== 'GET' && { body: JSON.stringify(body ?? {}) }),
    });
    return { status: response.status, text: await response.text() };
  };
  return { ...server, ask };
}

test('asks everybody for a token wherever a route is not open', async () => {
  const { ask } = await start();
  const letIn: string[] = [];
  for (const route of [...entryPoints.routes.values()].filter(({ isOpen }) => !isOpen)) {
    const { status } = await ask({}, route, addressOf(route, {}, {}), {});
    if (status !== 401) letIn.push(`${route.method} ${route.url}: ${status}`);
  }
  expect(entryPoints.routes.size).toBeGreaterThan(100);
  expect(letIn).toEqual([]);
});

test(
  'refuses odd values wherever they come, and never breaks on them',
  async () => {
    const { ask, signUp, sql } = await start();
    const broken = new Set<string>();
    const ids = await idsOf(sql);
    for (const route of entryPoints.routes.values()) {
      const someone = await signUp(); // nobody may ask this much
      const make = (shape: object) => plausible(shape, 'ریاضی', ids);
      const good = { params: make(route.params), query: make(route.query), body: make(route.body) };
      for (const odd of ODD) {
        for (const asked of spoiled(good, odd)) {
          const { params, query, body } = { ...(asked as typeof good) };
          const address = addressOf(route, { ...(params as object) }, query);
          if (address.length > 10_000) continue; // the server takes no longer address
          const { status } = await ask(someone, route, address, body);
          if (status >= 500) {
            broken.add(
              `${route.method} ${address.slice(0, 200)} ${JSON.stringify(body)?.slice(0, 300)}: ${status}`,
            );
          }
        }
      }
    }
    expect([...broken]).toEqual([]);
  },
  LONG,
);

test('every route takes texts as long as its schema allows, and no endless lists', async () => {
  const { ask, signUp } = await start();
  const wrong: string[] = [];
  const endless = Array.from({ length: 6000 }, () => 0);
  for (const route of [...entryPoints.routes.values()].filter(({ body }) => JSON.stringify(body) !== '{}')) {
    const full = JSON.stringify(route.body)
      .replaceAll('"maxItems"', '"minItems"')
      .replaceAll('{"type":"string"}', '{"type":"string","maxLength":1000}');
    const body = plausible(JSON.parse(full) as object, '\u200c'.repeat(50_000), randomUUID);
    const address = addressOf(route, plausible(route.params, '', randomUUID) as never, {});
    const someone = await signUp();
    const taken = (await ask(someone, route, address, body)).status;
    const refused = (await ask(someone, route, address, endless)).status;
    if (taken === 413 || refused !== 413) wrong.push(`${route.method} ${route.url}: ${taken}, ${refused}`);
  }
  expect(wrong).toEqual([]);
});

test(
  'a hub call with odd arguments is refused in words, and the connection lives on',
  async () => {
    const { signUp } = await start();
    const broken: string[] = [];
    for (const { hub: name, name: method, args } of entryPoints.calls.values()) {
      const hub = (await signUp()).hub(name);
      await hub.start();
      const good = plausible(args, 'ریاضی', randomUUID) as unknown[];
      for (const odd of ODD) {
        for (const given of spoiled(good, odd)) {
          const said: unknown = await hub
            .invoke(method, ...(Array.isArray(given) ? (given as unknown[]) : [given]))
            .catch(String);
          if (/خطایی رخ داد|closed/.test(String(said))) {
            broken.push(`${name}.${method} ${JSON.stringify(given)?.slice(0, 200)}: ${String(said)}`);
          }
        }
      }
      await hub.stop();
    }
    expect(entryPoints.calls.size).toBeGreaterThan(5);
    expect(broken).toEqual([]);
  },
  LONG,
);

test(
  "keeps what is one student's from every other",
  async () => {
    const { ask, signUp, sql } = await start();
    const sara = await signUp('سارا');
    // Each round knows the ids of what the earlier ones made.
    for (let round = 0; round < 3; round++) {
      const ids = await idsOf(sql);
      for (const route of [...entryPoints.routes.values()].filter(
        ({ method, isOpen }) => /POST|PUT/.test(method) && !isOpen,
      )) {
        const make = (shape: object) => plausible(shape, SECRET, ids);
        await ask(
          sara,
          route,
          addressOf(route, make(route.params) as never, make(route.query)),
          make(route.body),
        );
      }
    }
    const owned = await textsWith(sql, SECRET);
    expect(new Set(owned.map(row => row.split(' ')[0])).size).toBeGreaterThan(12);

    const told = new Set<string>();
    const ids = await allIds(sql);
    for (const route of entryPoints.routes.values()) {
      const omid = await signUp('امید');
      const make = (shape: object, id?: string) => plausible(shape, 'ریاضی', () => id ?? ids[0]!);
      for (const id of route.url.includes(':') ? ids : ids.slice(0, 1)) {
        const names = { ...(make(route.params, id) as object), id, handle: id };
        const { status, text } = await ask(
          omid,
          route,
          addressOf(route, names, make(route.query, id)),
          make(route.body, id),
        );
        if (text.includes(SECRET) || status >= 500) {
          told.add(`${route.method} ${route.url} ${status} ${text.slice(0, 300)}`);
        }
      }
    }
    expect([...told]).toEqual([]);
    expect(await textsWith(sql, SECRET)).toEqual(owned);
  },
  LONG,
);

/** Every row of every table that holds this text. */
async function textsWith(sql: Sql, text: string): Promise<string[]> {
  const tables = await sql<{ schema: string; table: string }[]>`
    select table_schema as schema, table_name as table from information_schema.tables
    where table_type = 'BASE TABLE' and table_schema not in ('pg_catalog', 'information_schema', 'core')
    order by 1, 2`;
  const found: string[] = [];
  for (const { schema, table } of tables) {
    const rows = await sql<{ row: string }[]>`
      select each::text as row from ${sql(schema)}.${sql(table)} each where each::text like ${`%${text}%`} order by 1`;
    found.push(...rows.map(({ row }) => `${schema}.${table} ${row}`));
  }
  return found;
}

async function idsOf(sql: Sql): Promise<() => string> {
  const ids = await allIds(sql);
  let next = 0;
  return () => ids[next++ % ids.length]!;
}

async function allIds(sql: Sql): Promise<string[]> {
  const ids: string[] = [randomUUID()];
  const columns = await sql<{ schema: string; table: string }[]>`
    select table_schema as schema, table_name as table from information_schema.columns
    where column_name = 'id' and data_type = 'uuid' and table_schema not in ('pg_catalog', 'information_schema')`;
  for (const { schema, table } of columns) {
    const rows = await sql<{ id: string }[]>`select id from ${sql(schema)}.${sql(table)} limit 3`;
    ids.push(...rows.map(({ id }) => id));
  }
  return ids;
}
