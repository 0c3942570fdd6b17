import { ChangeDetectionStrategy, Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter, Router, type Routes } from '@angular/router';
import { beforeEach, expect, it, vi } from 'vitest';
import { moreSheetEntries } from '../navigation/destinations';
import { BottomNav } from './bottom-nav';

@Component({ template: '', changeDetection: ChangeDetectionStrategy.OnPush })
class Screen {}

const screens = ['home', 'search', 'activity', 'leaderboard', 'rooms', 'rooms/:id', 'settings', 'users/:id'];
const children: Routes = [
  ...screens.map(path => ({ path, component: Screen })),
  { path: 'refused', component: Screen, canActivate: [() => false] },
];

let dock: ComponentFixture<BottomNav>;
let router: Router;
const all = (selector: string) => Array.from(document.querySelectorAll<HTMLElement>(selector));
const names = (selector: string) => all(selector).map(({ textContent }) => textContent.trim());
const pill = () => all('.pill')[0]!;

async function show() {
  const providers = [provideRouter([{ path: '', children }])];
  // The badge comes later than the rest, which only compiled components can wait for.
  await TestBed.configureTestingModule({ imports: [BottomNav], providers }).compileComponents();
  router = TestBed.inject(Router);
  dock = TestBed.createComponent(BottomNav);
  document.body.append(dock.nativeElement as HTMLElement);
  await dock.whenStable();
}

async function go(url: string) {
  await router.navigateByUrl(url);
  await dock.whenStable();
}

async function press(name: string, selector = '.dock > *') {
  all(selector)
    .find(({ textContent }) => textContent.includes(name))!
    .click();
  await dock.whenStable();
}

beforeEach(() => document.body.replaceChildren());

it.each([
  ['/home', 'خانه', 0],
  ['/search?q=x', 'جستجو', 1],
  ['/leaderboard', 'میدان', 3],
  ['/rooms/42', 'بیشتر', 4],
])('at %s the pill stands under %s', async (url, name, place) => {
  await show();
  await go(url);
  expect(names('.dock > .active')).toEqual([name]);
  expect(pill().classList).toContain('shown');
  expect(pill().style.getPropertyValue('--at')).toBe(String(place));
});

it('fades the pill out where the dock has no place, and lets it come back from where it was', async () => {
  await show();
  await go('/search');
  await go('/users/7');
  expect(names('.dock > .active')).toEqual([]);
  expect(pill().classList).not.toContain('shown');
  expect(pill().style.getPropertyValue('--at')).toBe('1');
});

it('shows that a start is on its way until it has arrived, or was refused', async () => {
  await show();
  const start = () => all('.start')[0]!.classList;
  let arrive = () => {};
  router.resetConfig([
    {
      path: 'activity',
      component: Screen,
      canActivate: [() => new Promise(done => (arrive = () => done(true)))],
    },
    ...children,
  ]);
  await go('/home');
  all('.start')[0]!.click();
  dock.detectChanges();
  expect(start()).toContain('starting');
  await go('/refused');
  expect(start()).not.toContain('starting');

  all('.start')[0]!.click();
  await vi.waitFor(() => {
    arrive();
    expect(router.url).toBe('/activity');
  });
  await dock.whenStable();
  expect(start()).toContain('active');
  expect(start()).not.toContain('starting');
});

it('opens a sheet with the other screens, and closes it when one is reached', async () => {
  await show();
  await go('/rooms/42');
  await press('بیشتر');
  await expect.poll(() => all('.sheet .cell')).toHaveLength(moreSheetEntries.length);
  expect(names('.sheet .current b')).toEqual(['اتاق مطالعه']);
  await press('تنظیمات', '.sheet .cell');
  await expect.poll(() => router.url).toBe('/settings');
  expect(all('.sheet')).toHaveLength(0);

  await press('بیشتر');
  await expect.poll(() => all('.sheet')).toHaveLength(1);
  await go('/home');
  expect(all('.sheet')).toHaveLength(0);
});
