import * as z from 'zod';
import {
  AppearanceUpdate,
  HandleAddress,
  MilestoneAddress,
  MilestoneRequest,
  ProfileUpdateRequest,
  TimelineQuery,
  UserAddress,
} from '#contract/profile';
import { PrivacyFlags } from '#contract/settings';
import type { Api } from '../core/api';
import type { Context } from '../core/subsystem';
import { PictureStore } from '../uploads/picture-store';
import { acceptFiles } from '../uploads/uploaded-file';
import { addMilestone, deleteMilestone, listMilestones, replaceMilestone } from './milestones';
import { replacePictures, updateAppearance, updatePrivacy, updateProfile } from './own-profile';
import { preferenceRoutes } from './preference-routes';
import { profilePresets } from './presets';
import { findPreview, findProfile } from './profile-view';
import { findTimeline } from './timeline';

const AVATAR = { width: 512, height: 512 };
const COVER = { width: 1600, height: 800 };

const Picture = z.instanceof(Buffer, { error: 'یک عکس انتخاب کن.' });

export function profileRoutes(api: Api, context: Context) {
  const { sql, dataFolder, now } = context;
  preferenceRoutes(api, context);
  const pictures = new PictureStore(dataFolder);
  acceptFiles(api);

  api.put('/identity/profile', { schema: { body: ProfileUpdateRequest } }, ({ userId, body }) =>
    updateProfile(sql, userId, body, now()),
  );
  api.put('/identity/profile/privacy', { schema: { body: PrivacyFlags } }, ({ userId, body }) =>
    updatePrivacy(sql, userId, body),
  );
  api.put('/identity/profile/appearance', { schema: { body: AppearanceUpdate } }, ({ userId, body }) =>
    updateAppearance(sql, pictures, userId, body),
  );

  // A small file can take seconds to unpack.
  const upload = {
    schema: { body: Picture },
    config: { rateLimit: { max: 30, timeWindow: 600_000, keyGenerator: userOf, hook: 'preParsing' } },
  } as const;
  api.post('/identity/profile/avatar', upload, async ({ userId, body }) =>
    replacePictures(sql, pictures, userId, { avatarUrl: await pictures.add(body, AVATAR) }),
  );
  api.post('/identity/profile/cover', upload, async ({ userId, body }) =>
    replacePictures(sql, pictures, userId, { coverUrl: await pictures.add(body, COVER) }),
  );
  api.get('/identity/profile/presets', async () => profilePresets);

  api.post('/identity/profile/milestones', { schema: { body: MilestoneRequest } }, ({ userId, body }) =>
    addMilestone(sql, userId, body),
  );
  const milestone = { params: MilestoneAddress };
  api.put(
    '/identity/profile/milestones/:id',
    { schema: { ...milestone, body: MilestoneRequest } },
    ({ userId, params, body }) => replaceMilestone(sql, userId, params.id, body),
  );
  api.delete('/identity/profile/milestones/:id', { schema: milestone }, ({ userId, params }) =>
    deleteMilestone(sql, userId, params.id),
  );

  api.get('/identity/users/:id/profile', { schema: { params: UserAddress } }, ({ userId, params }) =>
    findProfile(sql, userId, params.id, now()),
  );
  api.get('/identity/users/:id/milestones', { schema: { params: UserAddress } }, ({ userId, params }) =>
    listMilestones(sql, userId, params.id),
  );
  api.get(
    '/identity/users/:id/timeline',
    { schema: { params: UserAddress, querystring: TimelineQuery } },
    ({ userId, params, query }) => findTimeline(sql, userId, params.id, query),
  );
  api.get(
    '/identity/public/users/:handle',
    { config: { open: true }, schema: { params: HandleAddress } },
    ({ userId, params }) => findPreview(sql, userId, params.handle),
  );
}

const userOf = ({ userId }: { userId: string }) => userId;
