import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, forkJoin, from, map, type Observable, of, takeWhile } from 'rxjs';
import type { ActivitySource } from '#contract/rules/activity';
import type { ActivityPiece, TimerRun } from '#contract/rules/day-pieces';
import type { Activity } from '#contract/study';
import { type ActivityFields, buildActivityRecord } from './activity-record';
import { StudyService } from './study-service';

export type LogOutcome =
  /**
   * `already`: an earlier request had stored it, though its reply was lost. `minutes` are fewer than those of the piece
   * where a part of its time was logged before.
   */
  | { kind: 'saved'; piece: ActivityPiece; already: boolean; minutes: number }
  /** `isRefused`: the server has answered, and will say the same again. */
  | { kind: 'failed'; piece: ActivityPiece; error: unknown; isRefused: boolean }
  | Overlap;

export interface Overlap {
  kind: 'overlap';
  piece: ActivityPiece;
  /** The logged study in its way. */
  others: TimerRun[];
}

const TOLERANCE_MS = 5000;
/** 200 is a refusal that the server did not mark as one. */
const CONFLICTS = [200, 400, 409, 422];

/** Saves the pieces of one stretch of study, and finds out what a refused one means. */
@Injectable({ providedIn: 'root' })
export class ActivityLogger {
  private readonly study = inject(StudyService);

  /**
   * Saves one piece after the other and ends after the first that is not stored. With `edited` the first
   * piece takes the place of that activity. With `newIds` a piece changes what an earlier try has stored under its id.
   */
  logAll(
    pieces: readonly ActivityPiece[],
    fieldsOf: (position: number) => ActivityFields,
    source?: ActivitySource,
    edited?: Activity | null,
    newIds: readonly (string | undefined)[] = [],
  ): Observable<LogOutcome> {
    return from(pieces).pipe(
      concatMap((piece, position) =>
        position === 0 && edited
          ? this.update(edited, piece, fieldsOf(position))
          : this.log(piece, fieldsOf(position), source, newIds[position]),
      ),
      takeWhile(({ kind }) => kind === 'saved', true),
    );
  }

  /** Looks for study in the way of any piece before one is sent. What has one of `ownIds` is none. */
  findOverlap(
    pieces: readonly ActivityPiece[],
    ownIds: readonly (string | undefined)[],
  ): Observable<Overlap | undefined> {
    return forkJoin(pieces.map(({ date }) => this.study.getDayActivities(date))).pipe(
      map(days =>
        pieces
          .map((piece, position) =>
            overlapOf(piece, days[position]!.filter(({ id }) => !ownIds.includes(id)).flatMap(rangeOf)),
          )
          .find(overlap => overlap !== undefined),
      ),
    );
  }

  private log(
    piece: ActivityPiece,
    fields: ActivityFields,
    source?: ActivitySource,
    newId?: string,
  ): Observable<LogOutcome> {
    return this.study.logActivity(buildActivityRecord(piece, fields, source), newId).pipe(
      map(stored => saved(piece, false, stored?.durationMinutes)),
      catchError((error: unknown) => this.reconcile(piece, error)),
    );
  }

  update(edited: Activity, piece: ActivityPiece, fields: ActivityFields): Observable<LogOutcome> {
    return this.study.updateActivity(edited, buildActivityRecord(piece, fields)).pipe(
      map(() => saved(piece)),
      catchError((error: unknown) => of(failed(piece, error))),
    );
  }

  /** Looks at the day on the server for what stands in the way of a refused piece: perhaps itself. */
  reconcile(piece: ActivityPiece, error: unknown): Observable<LogOutcome> {
    const failure = failed(piece, error);
    if (!isConflict(error)) return of(failure);
    return this.study.getDayActivities(piece.date).pipe(
      map((activities): LogOutcome => {
        const ranges = activities.flatMap(rangeOf);
        if (ranges.some(range => matches(range, piece))) {
          this.study.markChanged();
          return saved(piece, true);
        }
        return overlapOf(piece, ranges) ?? failure;
      }),
      catchError(() => of(failure)),
    );
  }
}

/** For `saving`, to which a failure is an error. */
export const failureAsError = map((outcome: LogOutcome) => {
  if (outcome.kind === 'failed') throw outcome.error;
  return outcome;
});

/** Anything else says nothing about what the server has stored. */
const isConflict = (error: unknown) => error instanceof HttpErrorResponse && CONFLICTS.includes(error.status);

const saved = (piece: ActivityPiece, already = false, minutes = piece.minutes): LogOutcome => ({
  kind: 'saved',
  piece,
  already,
  minutes,
});

const failed = (piece: ActivityPiece, error: unknown): LogOutcome => ({
  kind: 'failed',
  piece,
  error,
  isRefused: isConflict(error),
});

function rangeOf({ startedAt, endedAt }: Activity): TimerRun[] {
  const range = { start: Date.parse(startedAt ?? ''), end: Date.parse(endedAt ?? '') };
  return Number.isNaN(range.start + range.end) ? [] : [range];
}

function matches({ start, end }: TimerRun, piece: ActivityPiece): boolean {
  return (
    Math.abs(start - piece.start.getTime()) <= TOLERANCE_MS &&
    Math.abs(end - piece.end.getTime()) <= TOLERANCE_MS
  );
}

function overlapOf(piece: ActivityPiece, ranges: readonly TimerRun[]): Overlap | undefined {
  const others = ranges.filter(
    ({ start, end }) => start < piece.end.getTime() && piece.start.getTime() < end,
  );
  return others.length ? { kind: 'overlap', piece, others } : undefined;
}
