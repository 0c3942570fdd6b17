/** How long a battle can last. */
export const BATTLE_DAYS = [3, 7, 14] as const;

export const isBattleLength = (days: number): boolean => (BATTLE_DAYS as readonly number[]).includes(days);
