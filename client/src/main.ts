/*
 * Starts the app and logs a failed start to the console.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { App } from './app/app';
import { applicationProviders } from './app/application-providers';

bootstrapApplication(App, { providers: applicationProviders }).catch(console.error);
