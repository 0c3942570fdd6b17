import type { FieldError, ResponseEnvelope } from '#contract/reply';

export type { FieldError, ResponseEnvelope };

/** What a reply says about itself, whatever the server sent, without its data. */
export interface NormalizedEnvelope {
  success: unknown;
  message: string | null;
  errorCode: string | null;
  errors: FieldError[];
}

export function normalizeEnvelope(body: object): NormalizedEnvelope {
  const { success, message, errorCode, errors } = body as Record<string, unknown>;
  return { success, message: textOrNull(message), errorCode: textOrNull(errorCode), errors: listOf(errors) };
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

/** The errors may come as a list, or as a map from the field to its message or messages. */
function listOf(errors: unknown): FieldError[] {
  if (Array.isArray(errors)) return errors.filter(isObject) as FieldError[];
  if (!isObject(errors)) return [];
  return Object.entries(errors).flatMap(([field, messages]) =>
    [messages]
      .flat()
      .filter(message => typeof message === 'string')
      .map(message => ({ field, message })),
  );
}

export function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}
