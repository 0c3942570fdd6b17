import type { Query } from '../core/database';
import { Refusal } from '../core/refusal';

/** Keeps what one student collects within bounds. The new one may be there already, from a first try. */
export async function refuseWhenFull(
  sql: Query,
  table: 'notes' | 'decks' | 'mistakes',
  { userId, most, message }: { userId: string; most: number; message: string },
) {
  const [{ count }] = await sql<[{ count: number }]>`
    select count(*) from ${sql(`knowledge.${table}`)} where user_id = ${userId}`;
  if (count >= most) throw new Refusal(409, 'Knowledge.Full', message);
}
