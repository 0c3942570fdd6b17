import { inject, Injectable } from '@angular/core';
import { catchError, concatMap, defer, EMPTY, from, type Observable, Subject, tap } from 'rxjs';
import { errorMessage, errorStatusOf, isUnanswered } from '#app/core/api/error-message';
import { serverApi } from '#app/core/api/server-api';
import { unseenChange } from '#app/core/api/unseen-change';
import { environment } from '#app/core/environment';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { type Texts, UnsavedTexts } from './unsaved-texts';

/** Nothing was done, and the same may go well later. */
const POSTPONED = [401, 429];

export interface Written {
  id: string;
  /** Under which the form keeps what is typed. */
  draft: string;
  texts: Texts;
  /** It may be on the server already, as it was before it was edited. */
  isEdited: boolean;
}

/**
 * Sends what makes something new, and keeps it on this device until it is answered: without an answer it is sent again
 * by itself, exactly as it was. What is refused returns to the form that it came from.
 */
@Injectable({ providedIn: 'root' })
export class Outbox {
  private readonly ask = serverApi<Record<`POST ${string}`, { body: object; reply: unknown }>>();
  private readonly user = inject(AuthSessionService).user;
  private readonly notifications = inject(NotificationCenterService);
  private readonly unsaved = inject(UnsavedTexts);
  private readonly _arrived = new Subject<{ id: string; data: unknown }>();
  /** What was sent again, with the answer. */
  readonly arrived = this._arrived.asObservable();

  constructor() {
    whenLineIsBack(() => this.sendAgain());
  }

  post<T>({ id, draft, texts, isEdited }: Written, url: string, body: object): Observable<T> {
    const key = `${draft.split('/', 1)[0]}/unanswered/${id}`; // the session may have ended since it was opened
    const path = url.slice(environment.apiUrl.length);
    const edited = isEdited ? 'yes' : '';
    this.unsaved.keep(key, {
      path,
      body: JSON.stringify(body),
      edited,
      draft,
      texts: JSON.stringify(texts),
    });
    this.unsaved.drop(draft);
    return this.send<T>(key);
  }

  sendAgain() {
    const all = from(this.unsaved.waiting(this.place));
    const sendOne = (key: string) =>
      this.send(key, true).pipe(
        tap(data => {
          this._arrived.next({ id: idOf(key), data });
          unseenChange.next();
        }),
        catchError((failure: unknown) => {
          if (isRefused(failure)) this.notifications.toast('ذخیره نشد', errorMessage(failure), 'error');
          return EMPTY;
        }),
      );
    all.pipe(concatMap(sendOne)).subscribe();
  }

  giveUp(id: string) {
    this.unsaved.drop(this.place + id);
  }

  private get place(): string {
    return `${this.user()?.id}/unanswered/`;
  }

  private send<T>(key: string, isAgain = false): Observable<T> {
    const request = defer(() => {
      const sent = this.unsaved.get(key);
      // Another tab has sent it, or somebody else has signed in while it waited for its turn.
      if (!sent || !key.startsWith(this.place)) return EMPTY;
      const { path, body, edited, draft, texts } = sent as Record<string, string>;
      const isNewest = () => this.unsaved.get(key)?.['body'] === body;
      const condition = edited ? isAgain && 'If-Match' : 'If-None-Match';
      const headers: Record<string, string> = condition ? { [condition]: '*' } : {};
      const request = { body: JSON.parse(body!) as object, newId: idOf(key), headers };
      return (this.ask(`POST ${path}`, request) as Observable<T>).pipe(
        tap({
          next: () => isNewest() && this.unsaved.drop(key),
          error: (failure: unknown) => {
            if (!isRefused(failure) || !isNewest()) return;
            this.unsaved.drop(key);
            this.unsaved.keep(draft!, JSON.parse(texts!) as Texts);
          },
        }),
      );
    });
    return this.unsaved.sending.take(key, request);
  }
}

const idOf = (key: string) => key.slice(key.lastIndexOf('/') + 1);

const isRefused = (failure: unknown) =>
  !isUnanswered(failure) && !POSTPONED.includes(errorStatusOf(failure) ?? 0);
