import type { Query } from '../core/database';

export interface Ejection {
  roomId: string;
  /** Null for everybody, when the room closes or has no more calls. */
  userId: string | null;
}

type Listener = (tx: Query, ejection: Ejection) => Promise<unknown>;
const listeners = new Set<Listener>();

/**
 * Calls this whenever somebody may no longer be in a room or its call, in the transaction that puts them out: they
 * left, were removed or banned, the room was closed, or its host switched calls off. Returns what ends it.
 */
export function whenEjected(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export async function announceEjection(tx: Query, ejection: Ejection) {
  for (const listener of listeners) await listener(tx, ejection);
}
