/** How somebody asks on. Also for another subject, and for whom the answer was of no use. */
type Asked =
  | 'amount'
  | 'duration'
  | 'why'
  | 'how'
  | 'failing'
  | 'hard'
  | 'no-time'
  | 'no-money'
  | 'when'
  | 'right'
  | 'enough'
  | 'drop'
  | 'say'
  | 'which'
  | 'others'
  | 'feeling'
  | 'tells'
  | 'begins'
  | 'solved'
  | 'year'
  | 'time-left'
  | 'subject'
  | 'another';

/** A … stands for the subject that is named. Of several texts, the next is for whom the one before was just said. */
export type Row = Partial<Record<Asked, string | string[]>>;
