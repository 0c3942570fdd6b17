/** People, however many devices and tabs each has open. */
export interface PresenceCounts {
  online: number;
  studying: number;
}

/** What the hub `presence` says. */
export interface PresenceEvents {
  PresenceUpdated: [counts: PresenceCounts];
}

export interface PresenceEndpoints {
  'GET /app/presence': { reply: PresenceCounts };
}
