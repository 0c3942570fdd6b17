import { Injectable } from '@angular/core';
import { type ActivatedRouteSnapshot, BaseRouteReuseStrategy } from '@angular/router';

/**
 * The router keeps a screen when only a parameter of its address changes. A route with `data: { anewFor: 'id' }`
 * gets a new screen for each value of that parameter.
 */
@Injectable({ providedIn: 'root' })
export class RouteReuse extends BaseRouteReuseStrategy {
  override shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    const name = future.routeConfig?.data?.['anewFor'] as string | undefined;
    const isSame = name === undefined || future.params[name] === current.params[name];
    return isSame && super.shouldReuseRoute(future, current);
  }
}
