import type { AppConfig } from '#contract/app';

/** Holds until the server has answered, and whenever it does not: all is well and everything is on. */
export const defaultConfig: AppConfig = {
  maintenance: { enabled: false, message: null },
  registrationOpen: true,
  features: {
    dailyRoom: true,
    leaderboard: true,
    challenges: true,
    studyRooms: true,
    rooms: { v2: true, voice: true, voiceE2ee: true, search: true },
  },
  update: {
    minimumSupportedVersion: '0.0.0',
    latestVersion: '0.0.0',
    androidStoreUrl: '',
    iosStoreUrl: '',
    androidDirectUrl: '',
    notes: '',
  },
};
