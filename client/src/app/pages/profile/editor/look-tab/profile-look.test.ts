/*
 * Checks how ProfileLook shows changes before the server answers and what remains when answers are
 * refused, late or out of step. start signs a user in with a known accent and cover and builds the
 * service; each test then holds its requests and answers them one by one. The last test follows a
 * photo from its checks through a failed upload to a successful one.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { sara, startApp, success } from '#app/core/session/testing/session-fixture';
import { PROFILE_IMAGE_MAX_BYTES, ProfileLook } from './profile-look';

const APPEARANCE = '/identity/profile/appearance';

beforeEach(() => {
  localStorage.clear();
  // Gives every preview one fixed address, and the mock below counts how often an address is
  // released.
  URL.createObjectURL = vi.fn(() => 'blob:photo');
  URL.revokeObjectURL = vi.fn();
});

async function start() {
  const app = startApp();
  await app.begin({ ...sara, accentColor: '#2563EB', coverPreset: 'ocean' });
  const look = TestBed.runInInjectionContext(() => new ProfileLook());
  return { app, look, user: app.session.user };
}

it('takes back a refused change alone', async () => {
  const { app, look, user } = await start();
  look.pickAccent('#7C3AED');
  const accent = await app.next(APPEARANCE);
  look.pickCover('night');
  const cover = await app.next(APPEARANCE);
  expect(user()).toMatchObject({ accentColor: '#7C3AED', coverPreset: 'night' });

  accent.flush({ success: false }, { status: 500, statusText: 'broken' });
  // The accent returns to its stored value, while the cover is still waiting for its answer and is
  // laid on top again.
  expect(user()).toMatchObject({ accentColor: '#2563EB', coverPreset: 'night' });
  cover.flush(success({ ...sara, coverPreset: 'night' }));
  expect(user()).toMatchObject({ coverPreset: 'night' });
});

it('leaves a later choice alone when an earlier one is refused', async () => {
  const { app, look, user } = await start();
  look.pickAccent('#7C3AED');
  const first = await app.next(APPEARANCE);
  look.pickAccent('#DC2626');
  first.flush({ success: false }, { status: 500, statusText: 'broken' });
  // Undoing the first choice brings #2563EB back for a moment inside the merge, but the waiting
  // #DC2626 is applied after it and wins.
  expect(user()?.accentColor).toBe('#DC2626');
});

it('goes back to what the server has when two quick choices are refused', async () => {
  const { app, look, user } = await start();
  look.pickAccent('#7C3AED');
  const first = await app.next(APPEARANCE);
  look.pickAccent('#DC2626');
  const second = await app.next(APPEARANCE);
  first.flush({ success: false }, { status: 500, statusText: 'broken' });
  second.flush({ success: false }, { status: 500, statusText: 'broken' });
  // After the first refusal #DC2626 still waits and stays in sight. After the second nothing
  // waits, so the stored #2563EB shows, and not the refused #7C3AED that came between.
  expect(user()?.accentColor).toBe('#2563EB');
});

it('keeps a later choice in sight while the answer to an earlier one comes', async () => {
  const { app, look, user } = await start();
  look.pickAccent('#7C3AED');
  const first = await app.next(APPEARANCE);
  look.pickAccent('#DC2626');
  const second = await app.next(APPEARANCE);
  first.flush(success({ ...sara, accentColor: '#7C3AED' }));
  expect(user()?.accentColor).toBe('#DC2626');
  second.flush({ success: false }, { status: 500, statusText: 'broken' });
  // The first answer made #7C3AED the stored value, so the second refusal falls back to that and
  // not to the colour from the start.
  expect(user()?.accentColor).toBe('#7C3AED');
});

it('brings nobody back who has signed out meanwhile', async () => {
  const { app, look, user } = await start();
  look.pickAccent('#7C3AED');
  const request = await app.next(APPEARANCE);
  void app.session.logout();
  request.flush({ success: false }, { status: 500, statusText: 'broken' });
  // With no user in the session undo stops before it writes the cache, so the late refusal cannot
  // restore the record.
  expect([user(), localStorage.getItem('ketavo_user')]).toEqual([null, null]);
});

it('previews a photo before it is sent, and refuses what is none', async () => {
  const { app, look, user } = await start();
  const photo = (size: number, type = 'image/png') => {
    const file = new File(['…'], 'photo', { type });
    // The size is only claimed, which spares the test from building a file of several megabytes.
    return Object.defineProperty(file, 'size', { value: size });
  };
  // This file fails both checks; the message about the format shows that the type is looked at
  // first.
  look.choosePhoto('avatar', photo(PROFILE_IMAGE_MAX_BYTES + 1, 'image/svg+xml'));
  expect(look.uploadError()).toContain('قالب');
  look.choosePhoto('avatar', photo(PROFILE_IMAGE_MAX_BYTES + 1));
  expect([look.uploadError(), look.pending()]).toEqual(['حجم عکس باید کمتر از ۶ مگابایت باشد.', null]);
  // Exactly the maximum is still accepted, as only a larger file is refused.
  look.choosePhoto('avatar', photo(PROFILE_IMAGE_MAX_BYTES));
  expect([look.uploadError(), look.pending()?.slot]).toEqual(['', 'avatar']);

  look.upload();
  await app.fail('/identity/profile/avatar');
  // A failed upload keeps the photo, so the next call can send it again without a new choice.
  expect([look.uploading(), !!look.uploadError(), !!look.pending()]).toEqual([false, true, true]);
  look.upload();
  await app.answer('/identity/profile/avatar', { ...sara, avatarUrl: '/uploads/1' });
  expect([user()?.avatarUrl, look.pending()]).toEqual(['/uploads/1', null]);
  expect(URL.revokeObjectURL).toHaveBeenCalledTimes(1);
});
