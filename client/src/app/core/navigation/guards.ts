import { inject } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivateFn, Router } from '@angular/router';
import { map } from 'rxjs';
import type { AppConfig } from '#contract/app';
import { AppConfigService } from '../config/app-config-service';
import { InstallService } from '../install/install-service';
import { AuthSessionService } from '../session/auth-session-service';
import { OnboardingFlagService } from '../session/onboarding-flag-service';
import { safeReturnUrl } from './safe-return-url';

const signedIn = () => inject(AuthSessionService).isAuthenticated();
const to = (path: string, queryParams = {}) => inject(Router).createUrlTree([path], { queryParams });

const slidesSeen = () => inject(OnboardingFlagService).hasSeen();

/** The landing page is for visitors in a browser; an installed app opens as an app. */
export const landingGuard: CanActivateFn = () =>
  signedIn() || inject(InstallService).isInstalled() ? to('/home') : true;

export const authGuard: CanActivateFn = (_route, { url }) => {
  if (signedIn()) return true;
  return slidesSeen() ? to('/auth/login', { returnUrl: url }) : to('/welcome');
};

export const welcomeGuard: CanActivateFn = () => {
  if (signedIn()) return to('/home');
  return slidesSeen() ? to('/auth/login') : true;
};

/** Who is signed in comes here for one thing only: a new password, which `reset=1` asks for. */
export const guestGuard: CanActivateFn = ({ queryParamMap }) =>
  signedIn() && queryParamMap.get('reset') !== '1'
    ? inject(Router).parseUrl(safeReturnUrl(queryParamMap.get('returnUrl')))
    : true;

export const maintenanceGuard: CanActivateFn = () => {
  const maintenance = to('/maintenance');
  return inject(AppConfigService)
    .load()
    .pipe(map(config => (config.maintenance.enabled ? maintenance : true)));
};

/** Lets people in at once and fetches them back if need be: most come here when all is well. */
export const softMaintenanceGuard: CanActivateFn = () => {
  const router = inject(Router);
  inject(AppConfigService)
    .load()
    .subscribe(config => {
      if (config.maintenance.enabled) void router.navigateByUrl('/maintenance');
    });
  return true;
};

/** Whether the open screen is one that maintenance closes. The public pages stay, with the message in their banner. */
export function isClosedByMaintenance(router: Router): boolean {
  for (
    let route: ActivatedRouteSnapshot | null = router.routerState.snapshot.root;
    route;
    route = route.firstChild
  ) {
    const guards: unknown[] = route.routeConfig?.canActivate ?? [];
    if (guards.includes(maintenanceGuard) || guards.includes(softMaintenanceGuard)) return true;
  }
  return false;
}

export const maintenancePageGuard: CanActivateFn = () => {
  const start = to('/');
  return inject(AppConfigService)
    .load()
    .pipe(map(config => config.maintenance.enabled || start));
};

/** For routes whose data names a `feature` that the server can switch off. */
export const featureGuard: CanActivateFn = ({ data }) => {
  const feature = data['feature'] as keyof AppConfig['features'] | undefined;
  if (!feature) return true;
  const home = to('/home');
  return inject(AppConfigService)
    .load()
    .pipe(map(({ features }) => ((features[feature] ?? true) ? true : home)));
};
