import {
  catchError,
  concat,
  concatMap,
  defer,
  from,
  ignoreElements,
  map,
  type MonoTypeOperatorFunction,
  type Observable,
  of,
  tap,
} from 'rxjs';
import { ActivitySource } from '#contract/rules/activity';
import type { ActivityRequest, StoredActivity } from '#contract/study';
import { buildActivityRecord } from '#app/features/study/activity-record';
import type { ActivityTimer } from '../engine/activity-timer';
import { earlierBy, type FinishedBlock } from '../engine/finished-block';

export interface Sent {
  block: FinishedBlock;
  /** How many of its minutes were stored: other timers may have measured the rest. */
  minutes: number;
  /** Why the server will never take it as it is. */
  refusal?: unknown;
}

interface Server {
  add(activity: ActivityRequest, id: string): Observable<StoredActivity>;
  remove(id: string): Observable<unknown>;
  /** Whether it will say the same again. */
  isRefusal(failure: unknown): boolean;
}

/** Sends what waits with the timer, which keeps each block until the server has it. */
export class StudySender {
  constructor(
    private readonly timer: ActivityTimer,
    private readonly server: Server,
  ) {}

  /** What the form shows. Fails with the first block that is not stored. */
  sendPending(): Observable<Sent> {
    return this.inTurn(
      () => this.timer.pendingBlocks(),
      block => this.send(block),
    );
  }

  /** All that is sent by itself. What is refused lets the others go on; without an answer they wait. */
  sendAside(): Observable<Sent> {
    return this.inTurn(
      () => this.timer.asideBlocks(),
      block => this.send(block).pipe(this.unlessRefused<Sent>(refusal => ({ block, minutes: 0, refusal }))),
    );
  }

  private inTurn(blocks: () => FinishedBlock[], send: (block: FinishedBlock) => Observable<Sent>) {
    const remove = (id: string) =>
      this.server.remove(id).pipe(
        this.unlessRefused<unknown>(() => null),
        tap(() => this.timer.forgetUnwanted(id)),
      );
    return concat(
      defer(() => from(this.timer.unwanted())).pipe(concatMap(remove), ignoreElements()),
      defer(() => {
        this.timer.keepServerTime();
        return from(blocks());
      }).pipe(concatMap(send)),
    );
  }

  private send(block: FinishedBlock): Observable<Sent> {
    const toServerTime = earlierBy(block.aheadMs ?? 0);
    const { start, end } = toServerTime(block);
    const stretch = {
      start: new Date(start),
      end: new Date(end),
      minutes: block.minutes,
      runs: block.runs.map(toServerTime),
    };
    return this.server.add(buildActivityRecord(stretch, block.told!, ActivitySource.Timer), block.id).pipe(
      tap(() => this.timer.settle(block.id)),
      map(({ durationMinutes }) => ({ block, minutes: durationMinutes })),
    );
  }

  private unlessRefused<T>(say: (refusal: unknown) => T): MonoTypeOperatorFunction<T> {
    return catchError((failure: unknown) => {
      if (!this.server.isRefusal(failure)) throw failure;
      return of(say(failure));
    });
  }
}
