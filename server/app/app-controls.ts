/*
 * Adds two addresses that switch maintenance and single features while the server runs. A body has
 * to fit its schema before the config is changed.
 */
import { Feature, Maintenance } from '#contract/controls';
import type { Api } from '../core/api';
import type { Context } from '../subsystem';

export function appControls(api: Api, { config }: Context) {
  api.post('/maintenance', { schema: { body: Maintenance } }, ({ body }) =>
    config.setMaintenance(body.enabled, body.message),
  );
  api.post('/feature', { schema: { body: Feature } }, ({ body }) =>
    config.setFeature(body.name, body.enabled),
  );
}
