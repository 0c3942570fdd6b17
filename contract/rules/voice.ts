/** The first two concern speaking; the others end a participation, the last two with a ban from the room's calls. */
export const VoiceModerationAction = { Mute: 0, Unmute: 1, Kick: 2, Timeout: 3, Ban: 4 } as const;
export type VoiceModerationAction = (typeof VoiceModerationAction)[keyof typeof VoiceModerationAction];

export const KEY_ALGORITHM = 'ECDH-P256';
/** How many keys a device holds. Generation 17 takes the place of the first. */
export const KEYRING_SIZE = 16;

/** Of the control frames. */
export const FRAME_VERSION = 1;
/** Bytes in UTF-8. */
export const FRAME_LIMIT = 16_384;
