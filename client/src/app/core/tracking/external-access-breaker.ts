import { Injectable } from '@angular/core';
import { storage } from '../storage';

/** Endpoints outside our own server, which some networks block. */
const ENDPOINTS = ['clarity', 'push-native', 'push-web'] as const;
export type ExternalEndpoint = (typeof ENDPOINTS)[number];

interface Circuit {
  failures: number;
  /** Epoch milliseconds. */
  retryAt: number;
}

const STORAGE_KEY = 'ketavo_external_access';
const BASE_PAUSE = 60_000;
const LONGEST_PAUSE = 30 * 60_000;
const TRIAL = 60_000;

/** Lets an endpoint that failed rest for longer and longer, also across reloads, and then try once. */
@Injectable({ providedIn: 'root' })
export class ExternalAccessBreaker {
  private readonly circuits = readCircuits();
  private readonly trialEnds = new Map<ExternalEndpoint, number>();

  /** Whether to reach out now. After failures a yes starts a trial, which `failed` or `succeeded` ends. */
  allowed(endpoint: ExternalEndpoint): boolean {
    if (!navigator.onLine) return false;
    const circuit = this.circuits.get(endpoint);
    if (!circuit?.failures) return true;
    const now = Date.now();
    if (now < circuit.retryAt || now < (this.trialEnds.get(endpoint) ?? 0)) return false;
    this.trialEnds.set(endpoint, now + TRIAL);
    return true;
  }

  failed(endpoint: ExternalEndpoint) {
    const failures = (this.circuits.get(endpoint)?.failures ?? 0) + 1;
    const pause = Math.min(BASE_PAUSE * 2 ** (failures - 1), LONGEST_PAUSE);
    this.trialEnds.delete(endpoint);
    this.circuits.set(endpoint, { failures, retryAt: Date.now() + pause });
    this.save();
  }

  succeeded(endpoint: ExternalEndpoint) {
    this.trialEnds.delete(endpoint);
    if (this.circuits.delete(endpoint)) this.save();
  }

  private save() {
    storage.write(STORAGE_KEY, JSON.stringify(Object.fromEntries(this.circuits)));
  }
}

function readCircuits(): Map<ExternalEndpoint, Circuit> {
  const stored = storage.readJson(STORAGE_KEY) as Partial<Record<ExternalEndpoint, Partial<Circuit>>> | null;
  const circuits = new Map<ExternalEndpoint, Circuit>();
  for (const endpoint of ENDPOINTS) {
    const { failures, retryAt } = stored?.[endpoint] ?? {};
    if (Number.isFinite(failures) && Number.isFinite(retryAt)) {
      circuits.set(endpoint, { failures: failures!, retryAt: retryAt! });
    }
  }
  return circuits;
}
