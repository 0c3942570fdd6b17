import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import { SwUpdate } from '@angular/service-worker';
import type { BuildInfo } from '#contract/app';

const TIMEOUT_MS = 15_000;
/** With this in the address the service worker leaves a request to the network. */
const BYPASS = 'ngsw-bypass';
const MARK = '_v';

/** Brings the newest build into this browser. */
@Injectable({ providedIn: 'root' })
export class WebUpdate {
  private readonly worker = inject(SwUpdate);
  private readonly location = inject(Location);

  /** The record served beside the app, or null when it can't be had. */
  async readDeployed(signal?: AbortSignal): Promise<BuildInfo | null> {
    try {
      const address = new URL(`version.json?t=${Date.now()}&${BYPASS}`, document.baseURI);
      const reply = await fetch(address, { cache: 'no-store', ...(signal && { signal }) });
      const build = (reply.ok ? await reply.json() : null) as BuildInfo | null;
      return build?.buildId ? build : null;
    } catch {
      return null;
    }
  }

  /** Nothing is thrown away before the server has been reached, as an app without its files can't start. */
  async apply() {
    const limit = AbortSignal.timeout(TIMEOUT_MS);
    if (!(await this.readDeployed(limit))) throw new Error('The server is out of reach.');
    if (await within(limit, this.activate())) return;
    limit.throwIfAborted();
    await within(limit, forgetFiles());
  }

  /** Loads the page anew, past the service worker and the history. */
  reload() {
    const address = new URL(location.href);
    address.searchParams.set(MARK, Date.now().toString(36));
    address.searchParams.set(BYPASS, 'true');
    location.replace(address);
  }

  /** Takes away again what `reload` has put into the address. */
  tidyAddress() {
    const address = new URL(location.href);
    const { searchParams } = address;
    if (!searchParams.has(MARK) && !searchParams.has(BYPASS)) return;
    searchParams.delete(MARK);
    searchParams.delete(BYPASS);
    this.location.replaceState(address.pathname + address.search + address.hash, '', history.state);
  }

  private async activate(): Promise<boolean> {
    return this.worker.isEnabled && (await this.worker.activateUpdate().catch(() => false));
  }
}

function within<T>(limit: AbortSignal, work: Promise<T>): Promise<T> {
  return Promise.race([
    work,
    new Promise<never>((_, reject) =>
      limit.addEventListener('abort', () => reject(limit.reason as Error), { once: true }),
    ),
  ]);
}

async function forgetFiles() {
  const names = await caches.keys().catch(() => []);
  await Promise.allSettled(names.map(name => caches.delete(name)));
  const workers = (await navigator.serviceWorker?.getRegistrations().catch(() => [])) ?? [];
  await Promise.allSettled(workers.map(worker => worker.unregister()));
}
