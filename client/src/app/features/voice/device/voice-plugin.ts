import { inject, InjectionToken } from '@angular/core';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { Listener } from '#app/core/phone/phone-plugins';

export interface VoiceAudioState {
  active: boolean;
  muted: boolean;
  speakerphone: boolean;
  route: string;
  bluetoothAvailable: boolean;
  wiredAvailable: boolean;
  deviceName: string | null;
  /** The call goes on with the screen off. */
  foregroundService: boolean;
  hasMicrophonePermission: boolean;
}

export interface VoiceNetworkState {
  connected: boolean;
  transport: string;
  metered: boolean;
  validated: boolean;
  quality: string;
  downstreamKbps: number;
  upstreamKbps: number;
}

/** The phone's own part in a call. */
export interface VoicePlugin {
  checkPermissions(): Promise<{ microphone: string }>;
  requestPermissions(): Promise<{ microphone: string }>;
  openVoiceSettings(): Promise<void>;
  startSession(options: { speakerphone: boolean }): Promise<VoiceAudioState & { started: boolean }>;
  stopSession(): Promise<VoiceAudioState>;
  setMute(options: { mute: boolean }): Promise<VoiceAudioState>;
  setSpeakerphone(options: { enabled: boolean }): Promise<VoiceAudioState>;
  getNetworkState(): Promise<VoiceNetworkState>;
  /**
   * The promise gives a handle, whose remove ends the listening.
   */
  addListener(event: 'networkChanged', listener: (state: VoiceNetworkState) => void): Promise<Listener>;
}

/** A browser sees to the sound by itself. */
class VoicePluginWeb implements VoicePlugin {
  /**
   * One object serves all the answers below and is never changed here, so muting in a browser
   * still reports muted as false. Callers should treat it as read-only.
   */
  private readonly audio: VoiceAudioState = {
    active: false,
    muted: false,
    speakerphone: false,
    route: 'speaker',
    bluetoothAvailable: false,
    wiredAvailable: false,
    deviceName: null,
    foregroundService: false,
    hasMicrophonePermission: true,
  };

  /**
   * Neither this nor the request below opens a dialog; the browser does that when the microphone
   * is captured.
   */
  checkPermissions = async () => ({ microphone: 'prompt' });
  requestPermissions = async () => ({ microphone: 'prompt' });
  openVoiceSettings = async () => {};
  /**
   * Tells the caller that no native session runs behind the call.
   */
  startSession = async () => ({ ...this.audio, started: false });
  stopSession = async () => this.audio;
  setMute = async () => this.audio;
  setSpeakerphone = async () => this.audio;
  getNetworkState = async () => browserNetwork();
  /**
   * Never calls the listener: changes in a browser have to be followed through window events.
   */
  addListener = async () => ({ remove: async () => {} });
}

/**
 * A browser that does not report onLine counts as connected. Offline gives transport "none" and
 * validated false; the speeds are 0 in both cases because they are not measured.
 */
export function browserNetwork(): VoiceNetworkState {
  const connected = navigator.onLine ?? true;
  return {
    connected,
    transport: connected ? 'other' : 'none',
    metered: false,
    validated: connected,
    quality: 'unknown',
    downstreamKbps: 0,
    upstreamKbps: 0,
  };
}

export const IS_NATIVE_VOICE = new InjectionToken<boolean>('IS_NATIVE_VOICE', {
  providedIn: 'root',
  factory: () => inject(PhoneBridge).isNative,
});

export const VOICE_NATIVE = new InjectionToken<VoicePlugin>('VOICE_NATIVE', {
  providedIn: 'root',
  // Runs once per injector, so all users of the token share one plugin.
  factory: () => {
    const phone = inject(PhoneBridge);
    return phone.isNative ? phone.plugin<VoicePlugin>('Voice') : new VoicePluginWeb();
  },
});
