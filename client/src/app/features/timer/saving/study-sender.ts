import { concatMap, defer, from, type Observable, takeWhile, tap } from 'rxjs';
import { ActivitySource } from '#contract/rules/activity';
import type { ActivityPiece } from '#contract/rules/day-pieces';
import { runsWithin } from '#contract/rules/timer-runs';
import type { ActivityLogger, LogOutcome } from '#app/features/study/activity-logger';
import type { ActivityFields } from '#app/features/study/activity-record';
import type { ActivityTimer } from '../engine/activity-timer';
import { type FinishedBlock, rangeOf } from '../engine/finished-block';
import { withoutDetails } from '../engine/waiting-blocks';

type FieldsOf = (position: number) => ActivityFields;

/** Sends what waits with the timer, which keeps each piece until the server has it. */
export class StudySender {
  constructor(
    private readonly timer: ActivityTimer,
    private readonly logger: Pick<ActivityLogger, 'logAll'>,
    private readonly server: { aheadMs(): number },
  ) {}

  /** What is pending, with what the student tells of it. Ends after the first piece that is not stored. */
  sendPending(fieldsOf: FieldsOf): Observable<LogOutcome> {
    return defer(() => {
      this.timer.convertToServerTime(this.server.aheadMs());
      return this.send(this.timer.pendingBlock(), fieldsOf);
    });
  }

  /** What is pending is sent by itself, later. */
  putAside(told: ActivityFields) {
    this.timer.convertToServerTime(this.server.aheadMs());
    this.timer.putAside(told);
  }

  /** All that was put aside. A refused block lets the others go on; without an answer they wait. */
  sendAside(): Observable<LogOutcome> {
    return defer(() => {
      this.timer.convertToServerTime(this.server.aheadMs());
      return from(this.timer.asideBlocks());
    }).pipe(
      concatMap(block => this.send(block, position => fieldsAt(position, block.told!))),
      takeWhile(outcome => outcome.kind !== 'failed' || outcome.isRefused, true),
    );
  }

  private send(block: FinishedBlock | null, fieldsOf: FieldsOf): Observable<LogOutcome> {
    const pieces = (block?.pieces ?? []).map((piece): ActivityPiece => ({
      ...piece,
      runs: runsWithin(block!.runs, rangeOf(piece)),
    }));
    return this.logger
      .logAll(pieces, fieldsOf, ActivitySource.Timer)
      .pipe(tap(outcome => outcome.kind === 'saved' && this.timer.settlePiece(outcome.piece)));
  }
}

/** The note and the tests belong to the whole block, and go with its first piece. */
const fieldsAt = (position: number, told: ActivityFields) => (position ? withoutDetails(told) : told);
