export interface FieldError {
  field: string;
  message: string;
}

/** What the server answers to every request under /api, fulfilled or refused. */
export interface ResponseEnvelope<T = unknown> {
  success: boolean;
  data: T | null;
  /** A sentence for the user. */
  message: string | null;
  /** Area, then name: `System.Maintenance`. */
  errorCode: string | null;
  errors: FieldError[] | null;
}
