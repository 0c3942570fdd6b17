/* eslint-disable @typescript-eslint/no-unused-vars -- the members first, what they do comes next */
import { computed, Injectable, signal } from '@angular/core';

export type InstallEnv = 'hidden' | 'ios-safari' | 'ios-other' | 'chromium' | 'unsupported';
export type InstallPlatform = 'ios' | 'android' | 'desktop';

/** Whether the web app can be, or is, installed to the home screen, and how. */
@Injectable({ providedIn: 'root' })
export class InstallService {
  readonly native: boolean = false;
  readonly canPrompt = signal(false).asReadonly();
  readonly isInstalled = signal(false).asReadonly();
  readonly platform = signal<InstallPlatform>('desktop').asReadonly();
  readonly needsManualSteps = computed(() => true);
  readonly env = computed((): InstallEnv => 'unsupported');
  readonly guideOpen = signal(false).asReadonly();
  readonly guideSource = signal('auth').asReadonly();
  guideOpener: HTMLElement | null = null;
  readonly dialogDeclined = signal(0).asReadonly();

  async promptInstall(_source = 'auth'): Promise<boolean> {
    return false;
  }
  openGuide(_source: string, _opener: HTMLElement | null = null): void {}
  closeGuide(): void {}
  async install(_source: string): Promise<void> {}
}
