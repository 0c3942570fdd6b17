import { environment } from '../environment';

/** Where the hub with this name is: on the host of the API, beside it. */
export function hubUrl(name: string): string {
  return `${environment.apiUrl.replace(/\/api\/v1\/?$/, '')}/hubs/${name}`;
}
