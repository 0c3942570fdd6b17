import { apiErrorAnalyticsInterceptor } from './api-error-analytics-interceptor';
import { appVersionInterceptor } from './app-version-interceptor';
import { authHeaderInterceptor } from './auth-header-interceptor';
import { maintenanceInterceptor } from './maintenance-interceptor';
import { networkHealthInterceptor } from './network-health-interceptor';
import { refreshRetryInterceptor } from './refresh-retry-interceptor';
import { repeatInterceptor } from './repeat-interceptor';
import { runningEditsInterceptor } from './running-edits';

/** In the order in which a request passes them. Its reply comes back the other way round. */
export const interceptors = [
  runningEditsInterceptor,
  authHeaderInterceptor, // before the others, as what it refuses says nothing about the server
  networkHealthInterceptor,
  apiErrorAnalyticsInterceptor,
  appVersionInterceptor,
  repeatInterceptor,
  refreshRetryInterceptor,
  maintenanceInterceptor,
];
