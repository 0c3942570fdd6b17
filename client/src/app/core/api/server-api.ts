import { HttpClient, HttpContext, HttpErrorResponse } from '@angular/common/http';
import { inject } from '@angular/core';
import { type Observable, of, switchMap, throwError } from 'rxjs';
import type { Endpoint, Endpoints, PathNames } from '#contract/endpoint';
import type { ResponseEnvelope } from '#contract/reply';
import { editedFieldsHeader } from '#contract/rules/edited-fields';
import { environment } from '../environment';
import { ASKED_IN, CurrentSession } from '../session/current-session';
import { editedFields } from './edited-fields';
import { NEW_ID } from './new-id';

/** A server that keeps silent counts as no network after a while: the student must be able to try again. */
const TIMEOUT_MS = 20_000;

interface Options {
  /** In ms, instead of the usual 20 s. */
  timeout?: number;
  headers?: Record<string, string>;
  withCredentials?: boolean;
  /**
   * The body as a form began with it, the same object at each try: of the whole record that is sent, the server takes
   * only what was edited since.
   */
  before?: object | undefined;
  newId?: string | undefined;
}

type Given<Name extends string, Asked extends Endpoint> = Options &
  ([PathNames<Name>] extends [never] ? unknown : { path: Record<PathNames<Name>, string> }) &
  Pick<Asked, keyof Asked & ('query' | 'body')>;

type Arguments<Input> = object extends Input ? [input?: Input] : [input: Input];

export type AskServer<List extends Endpoints<List>> = <Name extends keyof List & string>(
  name: Name,
  ...input: Arguments<Given<Name, List[Name]>>
) => Observable<List[Name]['reply']>;

/**
 * Returns the function that asks our server: `ask('PUT /notes/:id', { path: { id }, body: note })`. It gives the
 * data without its envelope. Whatever goes wrong, a reply with `success` false included, is one kind of error,
 * which `errorMessage` words. A question belongs to the session in which it was put, and is never sent after that.
 * Make it where you may inject.
 */
export function serverApi<List extends Endpoints<List>>(): AskServer<List> {
  const http = inject(HttpClient);
  const session = inject(CurrentSession);
  return (name, ...[input]) => {
    const {
      path = {},
      query = {},
      body,
      before,
      newId,
      timeout = TIMEOUT_MS,
      ...options
    } = (input ?? {}) as Input;
    const edits = before && body && { [editedFieldsHeader]: editedFields(before, body).join() };
    const headers = { ...options.headers, ...edits };
    const [method = '', template = ''] = name.split(' ');
    const url = environment.apiUrl + fillIn(template, path) + asText(query);
    const context = new HttpContext().set(ASKED_IN, session.signal).set(NEW_ID, newId);
    return http
      .request<ResponseEnvelope>(method, url, { ...options, headers, body, timeout, context })
      .pipe(switchMap(openEnvelope));
  };
}

interface Input extends Options {
  path?: Record<string, string>;
  query?: object;
  body?: object;
}

const fillIn = (template: string, path: Record<string, string>) =>
  template.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(path[name] ?? ''));

function asText(query: object): string {
  const pairs = Object.entries(query).flatMap(([name, value]) =>
    [value].flat().flatMap(each => (each === undefined || each === null ? [] : [[name, String(each)]])),
  );
  return pairs.length ? `?${new URLSearchParams(pairs)}` : '';
}

export function openEnvelope<T>(reply: ResponseEnvelope | null): Observable<T> {
  if (reply?.success) return of(reply.data as T);
  return throwError(() => new HttpErrorResponse({ status: 200, statusText: 'OK', error: reply }));
}
