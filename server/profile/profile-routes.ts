/*
 * Binds the addresses of the profile to the functions that do the work: the student's own record,
 * pictures and milestones, and what others see of a person. Each handler takes the caller's
 * `userId` from the session and hands it on, so ownership and visibility are decided in those
 * functions. Uploads live in a scope of their own, because only there are file bodies accepted.
 * Preferences are added to the same `api` on the way.
 */
import * as z from 'zod';
import {
  AppearanceUpdate,
  HandleAddress,
  MilestoneAddress,
  MilestoneRequest,
  type ProfileEndpoints,
  ProfileUpdateRequest,
  TimelineQuery,
  UserAddress,
} from '#contract/profile';
import { PrivacyFlags } from '#contract/settings';
import type { Api } from '../core/api';
import { endpoints } from '../core/endpoints';
import type { OwnedId } from '../core/owned-id';
import { ownLine } from '../core/request-line';
import type { Context } from '../subsystem';
import { findUser } from '../identity/users';
import { PictureStore } from '../uploads/picture-store';
import { acceptFiles } from '../uploads/uploaded-file';
import { addMilestone, deleteMilestone, findMilestone, listMilestones, replaceMilestone } from './milestones';
import { replacePictures, updateAppearance, updatePrivacy, updateProfile } from './own-profile';
import { preferenceRoutes } from './preference-routes';
import { profilePresets } from './presets';
import { findPreview, findProfile } from './profile-view';
import { findTimeline } from './timeline';

const AVATAR = { width: 512, height: 512 };
const COVER = { width: 1600, height: 800 };

/**
 * Checks only that the body is a function and does not call it; the file is read through it later,
 * as `read`.
 */
const Picture = z.custom<() => Promise<Buffer>>(body => typeof body === 'function', 'یک عکس انتخاب کن.');
/** One after the other, and nothing else that the student does waits for them. */
const line = ownLine({ running: 1, open: 10 });

export function profileRoutes(api: Api, context: Context) {
  const { sql, dataFolder, now } = context;
  const serve = endpoints<ProfileEndpoints>(api);
  preferenceRoutes(api, context);
  const pictures = new PictureStore(dataFolder);

  const stored = ({ userId }: OwnedId) => findUser(sql, userId);
  // Fields in `together` move as one. When only `city` is marked as edited, `cityId` and
  // `provinceId` are taken from the same body, so a new city name never keeps the id of the old
  // one.
  const edits = { stored, together: ['city', 'cityId', 'provinceId'] };
  serve('PUT /identity/profile', { body: ProfileUpdateRequest, edits }, ({ userId, body }) =>
    updateProfile(sql, userId, body, now()),
  );
  serve('PUT /identity/profile/privacy', { body: PrivacyFlags, edits: { stored } }, ({ userId, body }) =>
    updatePrivacy(sql, userId, body, now()),
  );
  // Takes a partial body, so it needs no stored record to fill the rest.
  serve('PUT /identity/profile/appearance', { body: AppearanceUpdate }, ({ userId, body }) =>
    updateAppearance(sql, pictures, userId, body),
  );

  // What is registered on `scope` stays inside it, so the upload routes must use the inner
  // `serve`; on the outer one they would miss the file handling. Each student gets 30 uploads in
  // 600,000 ms, ten minutes, counted at `preParsing`, before the body is parsed.
  void api.register(async scope => {
    acceptFiles(scope, dataFolder); // elsewhere nobody would read and close them
    const serve = endpoints<ProfileEndpoints>(scope);
    // A small file can take seconds to unpack.
    const upload = {
      body: Picture,
      config: { line, rateLimit: { max: 30, timeWindow: 600_000, keyGenerator: userOf, hook: 'preParsing' } },
    } as const;
    // The picture is stored first. If that fails, the record is not touched and keeps its old
    // address.
    serve('POST /identity/profile/avatar', upload, async ({ userId, body }) =>
      replacePictures(sql, pictures, userId, {
        avatarUrl: await pictures.add({ userId, read: body }, AVATAR),
      }),
    );
    serve('POST /identity/profile/cover', upload, async ({ userId, body }) =>
      replacePictures(sql, pictures, userId, { coverUrl: await pictures.add({ userId, read: body }, COVER) }),
    );
  });
  serve('GET /identity/profile/presets', {}, () => profilePresets);

  const storedMilestone = (milestone: OwnedId) => findMilestone(sql, milestone);
  serve(
    'POST /identity/profile/milestones',
    { body: MilestoneRequest, once: true },
    ({ userId, newId, body }) => addMilestone(sql, { userId, id: newId }, body),
  );
  const milestone = { params: MilestoneAddress };
  serve(
    'PUT /identity/profile/milestones/:id',
    { ...milestone, body: MilestoneRequest, edits: { stored: storedMilestone } },
    ({ userId, params, body }) => replaceMilestone(sql, { userId, id: params.id }, body),
  );
  // Looks for owner and id together, so a stranger's id deletes nothing.
  serve('DELETE /identity/profile/milestones/:id', milestone, ({ userId, params }) =>
    deleteMilestone(sql, { userId, id: params.id }),
  );

  // From here on `userId` changes its meaning: the caller becomes `viewerId`, and the person in
  // the address becomes `userId`. Swapped, the privacy rules would be applied to the wrong person.
  serve('GET /identity/users/:id/profile', { params: UserAddress }, ({ userId, params }) =>
    findProfile(sql, { viewerId: userId, userId: params.id }, now()),
  );
  serve('GET /identity/users/:id/milestones', { params: UserAddress }, ({ userId, params }) =>
    listMilestones(sql, { viewerId: userId, userId: params.id }),
  );
  serve(
    'GET /identity/users/:id/timeline',
    { params: UserAddress, query: TimelineQuery },
    ({ userId, params, query }) => findTimeline(sql, { viewerId: userId, userId: params.id }, query),
  );
  // `open` lets visitors in without signing in. Their `userId` is empty, and findPreview then
  // hides the name and picture of a private account.
  serve(
    'GET /identity/public/users/:handle',
    { config: { open: true }, params: HandleAddress },
    ({ userId, params }) => findPreview(sql, { viewerId: userId, handle: params.handle }),
  );
}

/**
 * Counts uploads per student, not per network address, and needs `userId` on the request before
 * `preParsing`.
 */
const userOf = ({ userId }: { userId: string }) => userId;
