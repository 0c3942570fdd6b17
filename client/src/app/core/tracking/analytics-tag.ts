/** What an event or a whole visit can be told apart by. */
export enum AnalyticsTag {
  Audience = 'audience',
  Role = 'role',
  Platform = 'platform',
  AppVersion = 'app_version',
  Theme = 'theme',
  Mode = 'mode',
  Route = 'route',
  Subject = 'subject',
  Priority = 'priority',
  /** As `durationBucket` words it. */
  Duration = 'duration',
  /** Where an action came from. */
  Source = 'source',
  /** How it went. */
  Result = 'result',
  ErrorStatus = 'error_status',
  Stars = 'stars',
  Activities = 'activities',
  Category = 'category',
  Win = 'win',
}

export type AnalyticsTags = Partial<Record<AnalyticsTag, string | number | null>>;
