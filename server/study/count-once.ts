/** Epoch milliseconds, and the seconds of study between them. */
export interface Stretch {
  start: number;
  end: number;
  seconds: number;
}

/**
 * How many seconds each stretch adds to those before it. A moment that several cover counts once, at the
 * pace of the densest: someone who studied 25 minutes of half an hour did so at a pace of 5 to 6.
 */
export function countOnce(stretches: readonly Stretch[]): number[] {
  const cuts = [...new Set(stretches.flatMap(({ start, end }) => [start, end]))].sort((a, b) => a - b);
  const counted = cuts.map(() => 0); // the pace from this cut to the next
  return stretches.map(({ start, end, seconds }) => {
    const pace = seconds / (end - start);
    let added = 0;
    for (let i = cuts.indexOf(start); cuts[i]! < end; i++) {
      added += Math.max(0, pace - counted[i]!) * (cuts[i + 1]! - cuts[i]!);
      counted[i] = Math.max(pace, counted[i]!);
    }
    return Math.round(added);
  });
}
