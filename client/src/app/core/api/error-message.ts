import { HttpErrorResponse } from '@angular/common/http';
import { isObject, normalizeEnvelope, type NormalizedEnvelope } from './envelope';
import { errorCodeTexts, httpStatusTexts, networkErrorText } from './error-texts';

export { networkErrorText };

const FALLBACK = 'مشکلی پیش آمد. دوباره امتحان کنید.';
/** What our server says without its database. Other codes are about one of its services, or maintenance. */
const UNAVAILABLE = 'System.Unavailable';
/** With these the server has understood. An ended session or too many requests may pass. */
const REFUSALS = [200, 400, 404, 409, 410, 422];
let warned = false;
/** Angular's: what depends on it is left out of the build for students. */
declare const ngDevMode: unknown;

/** The one sentence for the user about a failed request. */
export function errorMessage(failure: unknown, fallback = FALLBACK): string {
  if (!(failure instanceof HttpErrorResponse)) return fallback;
  const { status } = failure;
  if (status === 0) {
    if (ngDevMode && !warned) {
      warned = true;
      console.warn('Request blocked or server unreachable: check internet, demo server, or CORS.');
    }
    return networkErrorText;
  }
  const envelope = ownEnvelope(failure);
  const text = envelope && envelopeText(envelope);
  return text || (httpStatusTexts.get(status) ?? (status >= 500 ? httpStatusTexts.get(500)! : fallback));
}

/** The sentence for a reply that says it was no success. */
export function envelopeMessage(body: unknown, fallback = FALLBACK): string {
  return (isObject(body) && envelopeText(normalizeEnvelope(body))) || fallback;
}

export interface FormErrors {
  fields: Partial<Record<string, string>>;
  general: string;
}

/** Sorts what the server refused into the form's own fields, by its map from their names on the server. */
export function formErrors(
  failure: unknown,
  fieldNames: Record<string, string>,
  fallback = FALLBACK,
): FormErrors {
  const isFailure = failure instanceof HttpErrorResponse;
  if (isFailure && failure.status === 0) return { fields: {}, general: networkErrorText };
  const names = new Map(Object.entries(fieldNames).map(([server, form]) => [server.toLowerCase(), form]));
  const envelope = isFailure ? ownEnvelope(failure) : isObject(failure) ? normalizeEnvelope(failure) : null;

  const fields = new Map<string, string>();
  const general = new Set<string>();
  for (const { field, message } of envelope?.errors ?? []) {
    if (!isPresentableMessage(message)) continue;
    const name = typeof field === 'string' ? names.get(field.toLowerCase()) : undefined;
    if (!name) general.add(message.trim());
    else if (!fields.has(name)) fields.set(name, message.trim());
  }
  if (fields.size) return { fields: Object.fromEntries(fields), general: [...general].join(' ') };
  return {
    fields: {},
    general: isFailure ? errorMessage(failure, fallback) : envelopeMessage(failure, fallback),
  };
}

/** The first message for each field, by the server's names. */
export function fieldErrors(failure: unknown): Partial<Record<string, string>> {
  const fields = new Map<string, string>();
  for (const { field, message } of envelopeOf(failure)?.errors ?? []) {
    if (field && isPresentableMessage(message) && !fields.has(field)) fields.set(field, message.trim());
  }
  return Object.fromEntries(fields);
}

export function errorCodeOf(failure: unknown): string | null {
  return envelopeOf(failure)?.errorCode ?? null;
}

export function errorStatusOf(failure: unknown): number | null {
  return failure instanceof HttpErrorResponse ? failure.status : null;
}

export const isUnauthorized = (failure: unknown) => errorStatusOf(failure) === 401;
/** Nobody knows whether it was done: ask the server what holds. After any other failure nothing was. */
export function isUnanswered(failure: unknown): boolean {
  const status = errorStatusOf(failure) ?? 0;
  return status < 400 || status === 408 || status >= 500;
}
export const isNetworkError = (failure: unknown) => errorStatusOf(failure) === 0;

/** It never reached our server, or that can't work at the moment: the same request may succeed in a while. */
export function isLineFailure(failure: unknown): boolean {
  const status = errorStatusOf(failure) ?? 200;
  const code = errorCodeOf(failure) ?? UNAVAILABLE;
  return status === 0 || isForeign(failure) || (status >= 502 && status <= 504 && code === UNAVAILABLE);
}

/** The server will say the same again. */
export const isRefusal = (failure: unknown) =>
  REFUSALS.includes(errorStatusOf(failure) ?? 0) && !isForeign(failure);

/** A network where one has to sign in first answers everything with its own page. */
const isForeign = (failure: unknown) =>
  errorStatusOf(failure) === 200 && envelopeOf(failure)?.success === undefined;

/** How long the server asks to wait, at most an hour. */
export function retryAfterSeconds(failure: unknown): number | null {
  if (!(failure instanceof HttpErrorResponse)) return null;
  const seconds = Number(failure.headers.get('Retry-After'));
  return Number.isFinite(seconds) && seconds > 0 ? Math.min(Math.ceil(seconds), 3600) : null;
}

export function rateLimitInfo(failure: unknown): { seconds: number; message: string } | null {
  if (errorStatusOf(failure) !== 429) return null;
  return { seconds: retryAfterSeconds(failure) ?? 5, message: errorMessage(failure) };
}

/** A server's message is shown only when it is a Persian sentence without markup or a program's insides. */
function isPresentableMessage(message: unknown): message is string {
  if (typeof message !== 'string') return false;
  const text = message.trim();
  return (
    text.length >= 1 &&
    text.length <= 400 &&
    /[\u0600-\u06FF]/.test(text) &&
    !/<\/?[a-z!][^>]*>/i.test(text) &&
    !/\b(Exception|StackTrace|Traceback)\b/.test(text) &&
    !/\bat\s+[\w$]+(\.[\w$<>]+)+\(/.test(text)
  );
}

function envelopeOf(failure: unknown): NormalizedEnvelope | null {
  if (!(failure instanceof HttpErrorResponse)) return null;
  return isObject(failure.error) ? normalizeEnvelope(failure.error) : null;
}

/** What a 5xx says without a code of its own comes from some machine on the way, not from our server. */
function ownEnvelope(failure: HttpErrorResponse): NormalizedEnvelope | null {
  const envelope = envelopeOf(failure);
  return failure.status < 500 || envelope?.errorCode ? envelope : null;
}

function envelopeText({ message, errorCode, errors }: NormalizedEnvelope): string {
  const base = isPresentableMessage(message) ? message.trim() : (errorCodeTexts.get(errorCode ?? '') ?? '');
  const details = errors.map(error => error.message).filter(isPresentableMessage);
  const joined = [...new Set(details.map(detail => detail.trim()))].join(' ');
  if (!base || !joined) return base || joined;
  return base.includes(joined) ? base : `${base} ${joined}`;
}
