import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installOffer } from '#app/core/install/install-offer';
import { InstallService } from '#app/core/install/install-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { InstallGuide } from './install-guide';

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15';
const agents = {
  safari: `${IPHONE} Version/17.0 Mobile/15E148 Safari/604.1`,
  otherOnIphone: `${IPHONE} CriOS/120.0 Mobile/15E148 Safari/604.1`,
  android: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/120.0 Mobile Safari/537.36',
  desktop: 'Mozilla/5.0 (X11; Linux x86_64) Chrome/120.0 Safari/537.36',
  firefox: 'Mozilla/5.0 (X11; Linux x86_64; rv:120.0) Gecko/20100101 Firefox/120.0',
};

@Component({
  imports: [InstallGuide],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `@if (install.guideOpen()) {
    <app-install-guide />
  }`,
})
class Page {
  protected readonly install = inject(InstallService);
}

const toast = vi.fn();
const opener = document.createElement('button');
beforeEach(() => {
  toast.mockClear();
  document.body.append(opener);
  Element.prototype.checkVisibility ??= () => true; // what the environment of the tests lacks
  Element.prototype.scrollIntoView ??= () => undefined;
});
afterEach(() => {
  opener.remove();
  installOffer.set(null);
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

async function open(agent: string) {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: NotificationCenterService, useValue: { toast } }],
  });
  TestBed.inject(InstallService).openGuide('auth', opener);
  const page = TestBed.createComponent(Page);
  const settle = () => page.whenStable();
  await settle();
  const dialog = document.querySelector('[role=dialog]')!;
  const press = async (name: string) => {
    const named = Array.from(dialog.querySelectorAll('button')).find(({ textContent }) =>
      textContent.includes(name),
    );
    named!.click();
    await settle();
  };
  return { dialog, press, settle };
}

it.each([
  ['safari', 'آیفون', 'نشانم بده', 'آیفون نصب مستقیم ندارد', 4],
  ['android', 'اندروید', 'نشانم بده کجاست', 'مرورگر هنوز اجازه نصب مستقیم نداده', 4],
  ['desktop', 'کامپیوتر', 'نشانم بده کجاست', 'مرورگر هنوز اجازه نصب مستقیم نداده', 3],
  ['otherOnIphone', undefined, 'کپی آدرس', 'در Safari باز کن', 0],
  ['firefox', undefined, 'کپی آدرس', 'در Chrome یا Edge باز کن', 0],
] as const)('%s gets the steps that lead there', async (agent, tab, action, line, steps) => {
  const { dialog } = await open(agents[agent]);
  expect(dialog.querySelector('[role=tab][aria-selected=true]')?.textContent?.trim()).toBe(tab);
  expect(dialog.querySelector('.uib')?.textContent?.trim()).toBe(action);
  expect(dialog.textContent).toContain(line);
  expect(dialog.querySelectorAll('li')).toHaveLength(steps);
});

it('falls back to the steps when the browser’s offer is declined, and gives the focus back', async () => {
  const prompt = async () => undefined;
  const userChoice = Promise.resolve({ outcome: 'dismissed' as const });
  installOffer.set(Object.assign(new Event('beforeinstallprompt'), { prompt, userChoice }));
  const { dialog, press, settle } = await open(agents.android);
  await press('نصب کتاوو');
  await vi.waitFor(() => expect(dialog.textContent).toContain('نصب انجام نشد؛ هر وقت خواستی از منو نصب کن.'));
  await press('نشانم بده کجاست');
  expect(dialog.querySelector('.lit')?.textContent).toContain('منوی سه‌نقطه');

  TestBed.inject(InstallService).closeGuide();
  await settle();
  expect([document.querySelector('[role=dialog]'), document.activeElement]).toEqual([null, opener]);
});

it('copies the address for another browser, or says where to find it', async () => {
  const writeText = vi.fn().mockRejectedValueOnce(new Error('refused'));
  const { dialog, press } = await open(agents.firefox);
  vi.stubGlobal('navigator', Object.create(navigator, { clipboard: { value: { writeText } } }));
  await press('کپی آدرس');
  await vi.waitFor(() => expect(dialog.textContent).toContain('کپی نشد؛ آدرس را از نوار مرورگر بردار.'));
  await press('کپی آدرس');
  expect(dialog.textContent).not.toContain('کپی نشد');
  expect(toast).toHaveBeenCalledWith('آدرس کپی شد', 'در Chrome یا Edge بگذارش.', 'success');
});
