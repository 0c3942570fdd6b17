import * as z from 'zod';

/** One ready-made message as it was sent. */
export interface RoomMessage {
  messageId: string;
  roomId: string;
  presetId: string;
  presetVersion: number;
  text: string;
  senderId: string;
  /** Rises within the room. */
  sequence: number;
  createdAt: string;
}

export interface RoomMessagePage {
  items: RoomMessage[];
}

export const MessageQuery = z.object({
  pageSize: z.coerce.number().int().min(1).max(50).default(20),
  /** The messages before this one; without it the latest. */
  beforeSequence: z.coerce.number().int().min(0).optional(),
});
export interface MessageQuery {
  pageSize?: number;
  beforeSequence?: number;
}

export const MessageRequest = z.object({ presetId: z.string().min(1).max(64) });
export type MessageRequest = z.infer<typeof MessageRequest>;

export interface MessagePreset {
  id: string;
  text: string;
}

export interface PresetCategory {
  /** GENERAL, CLASS, STUDY, UNIVERSITY or SCHOOL. */
  id: string;
  messages: MessagePreset[];
}

/** All that can be said in a room. */
export interface PresetCatalogue {
  categories: PresetCategory[];
}
