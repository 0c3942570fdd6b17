/** What a user may be called. Names that differ only in case are the same name. */
export const usernamePattern = /^[A-Za-z0-9_]{3,30}$/;

/** What may stand in the address of a public profile: a username, or what the server gave in its place. */
export const handlePattern = /^[A-Za-z0-9_-]{1,64}$/;
