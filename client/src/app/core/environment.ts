import { isDevMode } from '@angular/core';
import type { BuildInfo } from '#contract/app';

/** Set when the client is built; see angular.json. Empty means: as the page's own address says. */
declare const API_URL: string;
declare const WEB_URL: string;
declare const ANALYTICS_PROJECT: string;
/** The address of the analytics service's script; the project's identifier is put behind it. */
declare const ANALYTICS_SCRIPT: string;
/**
 * Made from the package's version and git; see tools/build.ts. JSON in a text, as the build would let every module
 * ask for an object.
 */
declare const BUILD_INFO: string;

export const environment = {
  production: !isDevMode(),
  /** Absolute, ending in /api/v1. */
  apiUrl: API_URL || `${location.origin}/api/v1`,
  /** Where the public web app lives, without a slash at the end. */
  webUrl: WEB_URL || location.origin,
  /** Of the phone builds: their own links begin with it. */
  appId: 'app.ketavo',
  /** Without a project nothing of the analytics service is ever loaded. */
  clarity: { projectId: ANALYTICS_PROJECT, scriptUrl: ANALYTICS_SCRIPT, enabled: true },
};

export const buildInfo = JSON.parse(BUILD_INFO) as BuildInfo;
