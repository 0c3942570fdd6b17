/** What the server lets its clients do, asked for by every guard that depends on it. */
export interface AppConfig {
  maintenance: { enabled: boolean; message: string | null };
  registrationOpen: boolean;
  /** A flag that is missing counts as on. */
  features: {
    dailyRoom?: boolean;
    leaderboard?: boolean;
    challenges?: boolean;
    studyRooms?: boolean;
    rooms?: { v2?: boolean; voice?: boolean; voiceE2ee?: boolean; search?: boolean };
  };
  update: {
    minimumSupportedVersion: string;
    latestVersion: string;
    androidStoreUrl: string;
    iosStoreUrl: string;
    androidDirectUrl: string;
    notes: string;
  };
}

export interface LandingStats {
  /** Active users. */
  learners: number;
  /** Of these, who studied in a room or with the server's clock when the figures were last counted. */
  studying: number;
  studyMinutes: number;
  /** Badges that their users hold now. */
  achievements: number;
  /** In the stores; 0 until it is known. */
  rating: number;
}

/** The client's build, as it knows itself and as /version.json says it. */
export interface BuildInfo {
  version: string;
  versionCode: number;
  commit: string;
  /** ISO 8601 in UTC, to the second. */
  buildTime: string;
  buildId: string;
}

export interface ServerVersion {
  version: string;
  environment: string;
  buildTime: string;
  buildId: string;
}

export interface AppEndpoints {
  'GET /app/config': { reply: AppConfig };
  'GET /app/version': { reply: ServerVersion };
  'GET /app/landing-stats': { reply: LandingStats };
}
