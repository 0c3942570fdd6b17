/*
 * Checks the bridge against a faked native side: what it takes for a phone, how a call reaches a
 * plugin and how calls fail.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { PhoneBridge } from './phone-bridge';

interface SecureToken {
  get(options: { key: string }): Promise<{ token: string }>;
  rename(): Promise<void>;
}

afterEach(() => vi.unstubAllGlobals());

it('reaches the plugins that the phone names', async () => {
  // Stubbed before the bridge is injected, because the platform is read as it is built.
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('Capacitor', {
    PluginHeaders: [{ name: 'SecureToken', methods: [{ name: 'get', rtype: 'promise' }] }],
    // Echoes its arguments, so the result shows which plugin, method and options were asked for.
    nativePromise: async (...asked: unknown[]) => ({ token: JSON.stringify(asked) }),
  });
  const phone = TestBed.inject(PhoneBridge);
  expect([phone.isNative, phone.platform]).toEqual([true, 'android']);

  // Passing through a promise proves that the plugin isn't mistaken for one: a then method would
  // be called here.
  const plugin = await Promise.resolve(phone.plugin<SecureToken>('SecureToken'));
  expect(await plugin.get({ key: 'a' })).toEqual({ token: '["SecureToken","get",{"key":"a"}]' });
  await expect(plugin.rename()).rejects.toThrow('not implemented');
});

it('has no plugins on the web', async () => {
  const phone = TestBed.inject(PhoneBridge);
  expect([phone.isNative, phone.platform]).toEqual([false, 'web']);
  await expect(phone.plugin<SecureToken>('SecureToken').get({ key: 'a' })).rejects.toThrow();
});
