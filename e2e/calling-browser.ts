import { findBrowser } from './browser';

/** What a test of calls wants of its browser: `test.use(await callingBrowser())`. Its microphone beeps. */
export const callingBrowser = async () => ({
  launchOptions: {
    executablePath: await findBrowser(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      '--allow-loopback-in-peer-connection', // for a machine without any other network
    ],
  },
});
