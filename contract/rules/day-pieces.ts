import { nextTehranMidnight, tehranDayKey } from './tehran-day';

/** One stretch during which a timer ran, in epoch milliseconds. */
export interface TimerRun {
  start: number;
  end: number;
}

/** What of a stretch of study belongs to one Tehran day. It ends 1 ms before that day's midnight at the latest. */
export interface ActivityPiece {
  start: Date;
  end: Date;
  minutes: number;
  /** The Tehran day, as yyyy-mm-dd. */
  date: string;
}

export interface TimedStretch {
  start: Date;
  end: Date;
  /** What is credited for the whole stretch. The pieces add up to it. */
  minutes: number;
  /** Without runs, the whole stretch was studied. */
  runs?: readonly TimerRun[];
}

interface DayShare {
  date: string;
  ms: number;
  first: number;
  last: number;
}

export function splitBlockByDay({ start, end, minutes, runs = [] }: TimedStretch): ActivityPiece[] {
  const shares = dayShares(runs.length ? runs : [{ start: +start, end: +end }]);
  const [only, ...others] = shares;
  // On a single day the piece is the block as the student saw it, pauses included.
  if (!only || (!others.length && only.date === tehranDayKey(start))) {
    return [piece(+start, +end, minutes)];
  }
  const times = shares.map(share => share.ms);
  const portions = shareMinutes(withoutCrumbs(times, minutes), minutes);
  return shares
    .map((share, index) => piece(share.first, share.last, portions[index] ?? 0))
    .filter(part => part.minutes > 0);
}

function piece(start: number, end: number, minutes: number): ActivityPiece {
  const midnight = +nextTehranMidnight(new Date(start));
  return {
    start: new Date(start),
    end: new Date(end < midnight ? end : midnight - 1),
    minutes,
    date: tehranDayKey(new Date(start)),
  };
}

function dayShares(runs: readonly TimerRun[]): DayShare[] {
  const shares = new Map<string, DayShare>();
  for (const run of runs) {
    for (let at = run.start; at < run.end;) {
      const until = Math.min(run.end, +nextTehranMidnight(new Date(at)));
      const date = tehranDayKey(new Date(at));
      const share = shares.get(date) ?? { date, ms: 0, first: at, last: at };
      share.ms += until - at;
      share.last = until;
      shares.set(date, share);
      at = until;
    }
  }
  return [...shares.values()].sort((a, b) => a.first - b.first);
}

/** A day that would get less than a minute leaves its time to the longest one. */
function withoutCrumbs(times: readonly number[], total: number): number[] {
  const sum = times.reduce((all, ms) => all + ms, 0);
  const top = times.indexOf(Math.max(...times));
  const kept = times.map((ms, index) => (index === top || ms * total >= sum ? ms : 0));
  kept[top]! += sum - kept.reduce((all, ms) => all + ms, 0);
  return kept;
}

/**
 * Shares out whole minutes by time; those that are left go to the largest rests. Reckoned in whole numbers, as an
 * exact minute would otherwise come out a hair below one.
 */
export function shareMinutes(times: readonly number[], total: number): number[] {
  const sum = times.reduce((all, ms) => all + ms, 0);
  const portions = times.map(ms => ms * total); // in units of 1/sum minute
  const minutes = portions.map(portion => Math.floor(portion / sum));
  const left = total - minutes.reduce((all, some) => all + some, 0);
  portions
    .map((portion, index) => ({ index, rest: portion % sum }))
    .filter(({ rest }) => rest > 0)
    .sort((a, b) => b.rest - a.rest)
    .slice(0, left)
    .forEach(({ index }) => minutes[index]!++);
  return minutes;
}
