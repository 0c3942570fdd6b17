import { inject, Injectable } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, map, merge, type Observable, share } from 'rxjs';
import { newDay } from '#app/core/new-day';
import { NetworkHealth } from '#app/core/phone/network-health';
import { revalidation } from '#app/core/revalidation';
import { StudyService } from './study-service';

/**
 * Tells whoever shows figures of study that they may be old: something was logged, or the student looks at the
 * page again after logging elsewhere perhaps, or the connection is back, or another day has begun.
 */
@Injectable({ providedIn: 'root' })
export class StudyChanges {
  private readonly changed = inject(StudyService).changed;

  readonly changes: Observable<void> = merge(
    this.logged(),
    revalidation,
    newDay,
    inject(NetworkHealth).back,
  ).pipe(
    map(() => undefined),
    share(),
  );

  private logged() {
    const before = this.changed();
    return toObservable(this.changed).pipe(filter(count => count !== before));
  }
}
