import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { pause, sara, startApp } from '#app/core/session/testing/session-fixture';
import { Setup } from './setup';

beforeEach(() => localStorage.clear());

async function openSetup(app: ReturnType<typeof startApp>) {
  const fixture = TestBed.createComponent(Setup);
  const page = fixture.nativeElement as HTMLElement;
  await fixture.whenStable();
  return async (...names: string[]) => {
    for (const name of names) {
      const buttons = Array.from(page.querySelectorAll('button'));
      buttons.find(({ textContent }) => textContent.trim() === name)!.click();
      await fixture.whenStable();
    }
    return {
      page,
      results: () => app.track.mock.calls.filter(([event]) => event === 'profile_setup_completed'),
    };
  };
}

it('sends nothing when only blanks were written', async () => {
  const app = startApp();
  await app.begin();
  const press = await openSetup(app);
  const { page, results } = await press('سایر');
  const written = page.querySelector('input')!;
  written.value = '  ';
  written.dispatchEvent(new Event('input'));
  await press('ذخیره و ادامه');
  expect(app.asked('/identity/profile')).toBe(0);
  expect(results()).toEqual([['profile_setup_completed', { result: 'skipped' }]]);
});

it('fetches the whole profile first when the device knows only a part of it', async () => {
  await startApp().begin();
  const app = startApp();
  const starting = app.session.initialize();
  await app.fail('/identity/refresh');
  await starting;

  const press = await openSetup(app);
  const { results } = await press('دهم', 'ذخیره و ادامه');
  await app.answer('/identity/refresh', { accessToken: 'new', user: sara });
  await app.answer('/identity/me', { ...sara, bio: 'عاشق ریاضی' });
  const update = await app.next('/identity/profile');
  expect(update.request.body).toMatchObject({ bio: 'عاشق ریاضی', grade: 'دهم', field: null });
  update.flush({ success: true, data: { ...sara, grade: 'دهم' } });
  await pause();
  expect(results()).toEqual([['profile_setup_completed', { result: 'filled' }]]);
  expect(app.session.user()?.grade).toBe('دهم');
});
