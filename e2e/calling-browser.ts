import type { Browser, TestInfo } from '@playwright/test';
import { launchOptions } from './browser';

/** What a test of calls wants of its browser: `test.use(await callingBrowser())`. Its microphone beeps. */
export const callingBrowser = async () => ({
  launchOptions: await launchOptions(
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--allow-loopback-in-peer-connection', // for a machine without any other network
  ),
});

/**
 * For `test.afterEach`: closes the browsers that the test has opened, or their calls would go on beside the next one
 * and take its time. After a failure the report still looks at them, and nothing else runs there.
 */
export async function hangUp({ browser }: { browser: Browser }, { status }: TestInfo) {
  if (status === 'passed') await Promise.all(browser.contexts().map(context => context.close()));
}
