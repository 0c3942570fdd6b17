import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { countPeople } from './people';

export function presenceRoutes(api: Api, { sql }: Context) {
  api.get('/app/presence', () => countPeople(sql));
}
