/*
 * Looks for updates at the start, at intervals and when the page is seen again. On a phone it
 * compares versions with the server's settings; on the web it combines the service worker, the
 * deployed page and the server's build id. All of them end in `offer`, which waits for the prompt
 * gate unless the update is required, or in `settle`. A shown offer stops further checks until
 * `install` or `postpone` closes it. `watch` starts all this and may be called repeatedly.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { SwUpdate } from '@angular/service-worker';
import { firstValueFrom } from 'rxjs';
import type { AppConfig, BuildInfo, ServerVersion } from '#contract/app';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { AppConfigService } from '#app/core/config/app-config-service';
import { buildInfo, environment } from '#app/core/environment';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { storage } from '#app/core/storage';
import { whenPageVisible } from '#app/core/when-page-visible';
import { PromptGate } from '#app/features/prompts/prompt-gate';
import { StorePageService } from '#app/features/store/store-page-service';
import { openOutside } from './open-outside';
import { channelAddress, downloadAddress } from './store-address';
import { isOlderVersion } from './versions';
import { WebUpdate } from './web-update';

const POLL_MS = 15 * 60_000;
/**
 * Applies to returns to the page, not to the regular poll.
 */
const FOCUS_DEBOUNCE_MS = 60_000;
/**
 * Remembers the last build id the server named, across reloads.
 */
const SERVER_BUILD_KEY = 'ketavo_build_id';

export interface StoreUpdate {
  version: string;
  url: string;
  /** The server no longer serves the version that runs here. */
  required: boolean;
  notes: string;
}

/** Notices a newer build of the app and brings it to the user: from the web server, or from the phone's store. */
@Injectable({ providedIn: 'root' })
export class AppUpdateService {
  private readonly worker = inject(SwUpdate);
  private readonly web = inject(WebUpdate);
  private readonly store = inject(StorePageService);
  private readonly phone = inject(NativeBridgeService);
  private readonly config = inject(AppConfigService);
  private readonly settings = inject(UserSettingsService);
  private readonly analytics = inject(AnalyticsService);
  private readonly gate = inject(PromptGate);
  private readonly destroy = inject(DestroyRef);

  private readonly _state = signal<'idle' | 'checking' | 'current' | 'available' | 'error'>('idle');
  private readonly _current = signal<ServerVersion | null>(null);
  private readonly _deployed = signal<BuildInfo | null>(null);
  private readonly _lastChecked = signal<Date | null>(null);
  private readonly _available = signal(false);
  private readonly _installing = signal(false);
  private readonly _installError = signal<string | null>(null);
  private readonly _storeUpdate = signal<StoreUpdate | null>(null);

  /** How the newest check ended. */
  readonly state = this._state.asReadonly();
  readonly current = this._current.asReadonly();
  readonly deployed = this._deployed.asReadonly();
  readonly lastChecked = this._lastChecked.asReadonly();
  /** Whether an update is offered. */
  readonly available = this._available.asReadonly();
  readonly installing = this._installing.asReadonly();
  readonly installError = this._installError.asReadonly();
  readonly storeUpdate = this._storeUpdate.asReadonly();

  private isWatching = false;
  /**
   * Set exactly while an offer waits for the gate; `settle` relies on that.
   */
  private stopWaiting?: () => void;
  /**
   * Zero lets the first return to the page through.
   */
  private checkedOnReturn = 0;
  /** The service worker tells of each build once, also when the student has put it off. */
  private isBuildReady = false;
  /** The server names the store's page itself, so no store need be asked for it. */
  private isAddressGiven = false;

  /**
   * Further calls do nothing, so there is a single timer and a single subscription.
   */
  watch() {
    if (this.isWatching) return;
    this.isWatching = true;
    this.web.tidyAddress();
    this.worker.versionUpdates.subscribe(({ type }) => type === 'VERSION_READY' && void this.offerBuild());
    this.check();

    const poll = setInterval(() => this.check(), POLL_MS);
    this.destroy.onDestroy(() => {
      clearInterval(poll);
      this.stopWaiting?.();
    });
    whenPageVisible(this.destroy, () => {
      if (Date.now() - this.checkedOnReturn < FOCUS_DEBOUNCE_MS) return;
      this.checkedOnReturn = Date.now();
      this.check();
    });
  }

  /**
   * The web sources run side by side without waiting for one another, so any of them may be the
   * first to offer.
   */
  check() {
    if (this.available()) return;
    this._state.set('checking');
    if (this.phone.isNative) return void this.checkStore();
    // The worker won't report this build again, so after a postponement the offer comes from
    // memory.
    if (this.isBuildReady) this.offer();
    else if (this.worker.isEnabled) {
      this.worker.checkForUpdate().then(
        isNew => void (isNew && this.offerBuild()),
        () => undefined,
      );
    }
    void this.checkDeployed();
    void this.checkServer();
  }

  /**
   * On failure the offer stays open with its message, so the user can try again. On success it
   * closes, and on the web the page reloads.
   */
  async install() {
    if (this.installing()) return;
    this._installError.set(null);
    this._installing.set(true);
    this.analytics.track(AnalyticsEvent.UpdateApplied);
    const error = await (this.storeUpdate() ? this.openStore() : this.installOnWeb());
    this._installing.set(false);
    this._installError.set(error);
    if (error) return;
    this.close();
    if (this.storeUpdate()) return;
    storage.remove(SERVER_BUILD_KEY); // the page that comes is the newest, also if the server has changed meanwhile
    this.web.reload();
  }

  postpone() {
    // A required update can't be put off. Other offers close, and a later check may bring them
    // back.
    if (this.storeUpdate()?.required) return;
    this._installError.set(null);
    this.close();
  }

  private async checkDeployed() {
    const deployed = await this.web.readDeployed();
    if (!deployed) return;
    this._deployed.set(deployed);
    // With a worker enabled, its own report leads to the offer, after it has the new files.
    if (deployed.buildId !== buildInfo.buildId && !this.worker.isEnabled) this.offer();
  }

  private async checkServer() {
    const version = await firstValueFrom(this.settings.getServerVersion());
    this._lastChecked.set(new Date());
    if (!version) return this.settle('error');
    this._current.set(version);
    // Read before it is overwritten. With `one` stored and `two` answered, `two` is offered now
    // and is already known at the next check. With nothing stored, the first answer offers
    // nothing.
    const known = storage.read(SERVER_BUILD_KEY);
    storage.write(SERVER_BUILD_KEY, version.buildId);
    if (known && known !== version.buildId && !this.worker.isEnabled) this.offer();
    else this.settle('current');
  }

  private async checkStore() {
    const { update } = await firstValueFrom(this.config.refresh());
    this._lastChecked.set(new Date());
    const { minimumSupportedVersion, latestVersion: version, notes } = update;
    // Judged apart from the newest version. Running 1.4 with a minimum of 1.5 is required; with a
    // minimum of 1.3 and a newest of 1.5 it is optional.
    const required = isOlderVersion(buildInfo.version, minimumSupportedVersion);
    if (!required && !isOlderVersion(buildInfo.version, version)) {
      // Drops an earlier store offer, which would otherwise still steer `install` to the store.
      this._storeUpdate.set(null);
      return this.settle('current');
    }
    const url = await this.storeAddress(update);
    // Without an address there is nowhere to send the user, so nothing is offered.
    if (!url) return this.settle('current');
    // Must be set before `offer`, which reads from it whether to wait.
    this._storeUpdate.set({ version, url, required, notes });
    this.offer();
  }

  private async storeAddress(update: AppConfig['update']): Promise<string> {
    this.isAddressGiven = false;
    if (this.phone.platform === 'ios') return update.iosStoreUrl;
    this.isAddressGiven = !!update.androidStoreUrl;
    // The server's own address goes first; the store channel is asked about when there is none.
    return update.androidStoreUrl || channelAddress(await this.store.channel(), update);
  }

  /** Returns what went wrong. */
  private async openStore(): Promise<string | null> {
    // Tries the store's own page unless the server gave an address. If that yields nothing, the
    // address is opened, and the message names the host when this fails too.
    const page = !this.isAddressGiven && (await this.store.openAppDetails('update', { quiet: true }));
    if (page || openOutside(this.storeUpdate()?.url ?? downloadAddress)) return null;
    const { host } = new URL(environment.webUrl);
    return `باز کردن صفحه دانلود ممکن نشد. لطفاً ${host} را در مرورگر باز کنید.`;
  }

  /** Returns what went wrong. */
  private async installOnWeb(): Promise<string | null> {
    try {
      await this.web.apply();
      return null;
    } catch {
      return 'به‌روزرسانی کامل نشد. اتصال اینترنت را بررسی کنید و دوباره تلاش کنید.';
    }
  }

  /**
   * The service worker tells of a build twice, and of what came while an older one was offered once the page has it
   * already.
   */
  private async offerBuild() {
    const deployed = await this.web.readDeployed();
    // Checked after the wait, with no other wait before the flag is set, so of two overlapping
    // calls one gets through. An unreadable page doesn't hold back the offer.
    if (this.isBuildReady || deployed?.buildId === buildInfo.buildId) return;
    this.isBuildReady = true;
    this.offer();
  }

  /** What is not required waits until it disturbs nobody. */
  private offer() {
    this._installError.set(null);
    this._state.set('available');
    // Ends an earlier wait, so that two waiting offers can't both show.
    this.stopWaiting?.();
    if (this.available()) return;
    const show = () => {
      delete this.stopWaiting;
      this.analytics.track(AnalyticsEvent.UpdateOffered);
      this._available.set(true);
    };
    if (this.storeUpdate()?.required) return show();
    const stop = this.gate.whenFree(show);
    // The gate may call `show` at once, before it returns. Keeping `stop` then would look like an
    // offer that still waits.
    if (!this.available()) this.stopWaiting = stop;
  }

  /**
   * Also ends a wait, or a closed offer could still appear once the gate is free.
   */
  private close() {
    this.stopWaiting?.();
    delete this.stopWaiting;
    this._available.set(false);
    this._state.set('current');
  }

  /** What a check finds out leaves an offer alone, also one that still waits. */
  private settle(state: 'current' | 'error') {
    // For instance, the worker's build waits at the gate when the server's check ends in
    // `current`: the state stays `available`.
    if (!this.available()) this._state.set(this.stopWaiting ? 'available' : state);
  }
}
