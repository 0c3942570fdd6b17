/** Whether something may come up by itself now, or why not. */
export type PromptDecision<More = object> = ({ ok: true } & More) | { ok: false; why: string };

export const no = (why: string) => ({ ok: false as const, why });
