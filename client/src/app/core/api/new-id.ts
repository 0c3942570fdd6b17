import { HttpContextToken } from '@angular/common/http';

/** Names what a POST makes, in place of a key that it gets by itself. */
export const NEW_ID = new HttpContextToken<string | undefined>(() => undefined);

/** None in a page without https, where browsers have no such ids: then a repeat is not known as one. */
export const randomId = () => (globalThis.isSecureContext ? crypto.randomUUID() : undefined);
