import type { Magnet } from '#contract/content';
import type { Query } from '../core/database';
import type { OwnedId } from '../core/owned-id';

/** More would be a newspaper. */
const MAX_MAGNETS = 20;

/** What the operator announces now, and which of it this student has opened. */
export function listMagnets(sql: Query, userId: string, now: Date) {
  return sql<Magnet[]>`
    select id, title, kind, media_url, thumbnail_url, body_text, gradient_key, button_url, button_label,
      is_featured, exists (
        select from content.seen_magnets where magnet_id = magnets.id and user_id = ${userId}
      ) as is_seen
    from content.magnets
    where shown_from <= ${now} and (shown_until is null or shown_until > ${now})
    order by position, shown_from desc, id
    limit ${MAX_MAGNETS}`;
}

/** One that is gone meanwhile needs no mark. */
export async function markMagnetSeen(sql: Query, { userId, id }: OwnedId) {
  await sql`
    insert into content.seen_magnets (user_id, magnet_id)
    select ${userId}, id from content.magnets where id = ${id}
    on conflict do nothing`;
}
