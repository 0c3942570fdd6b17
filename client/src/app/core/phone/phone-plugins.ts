/** The phone's plugins, as far as the app uses them. Any call can fail, and does on the web. */

export interface Listener {
  remove(): Promise<void>;
}

export interface AppPlugin {
  exitApp(): Promise<void>;
  getLaunchUrl(): Promise<{ url: string } | undefined>;
  addListener(event: 'backButton', listener: (press: { canGoBack: boolean }) => void): Promise<Listener>;
  addListener(event: 'appUrlOpen', listener: (link: { url: string }) => void): Promise<Listener>;
  addListener(event: 'appStateChange', listener: (state: { isActive: boolean }) => void): Promise<Listener>;
  addListener(event: 'pause' | 'resume', listener: () => void): Promise<Listener>;
}

export interface NetworkPlugin {
  getStatus(): Promise<{ connected: boolean }>;
  addListener(
    event: 'networkStatusChange',
    listener: (status: { connected: boolean }) => void,
  ): Promise<Listener>;
}

export interface StatusBarPlugin {
  setStyle(options: { style: 'DARK' | 'LIGHT' | 'DEFAULT' }): Promise<void>;
  setBackgroundColor(options: { color: string }): Promise<void>;
}

export interface SplashScreenPlugin {
  hide(): Promise<void>;
}

export interface KeyboardPlugin {
  addListener(
    event: 'keyboardWillShow' | 'keyboardDidShow' | 'keyboardWillHide',
    listener: () => void,
  ): Promise<Listener>;
}

export interface HapticsPlugin {
  impact(options: { style: 'LIGHT' | 'MEDIUM' | 'HEAVY' }): Promise<void>;
}

export interface SharePlugin {
  share(options: { title: string; text: string; url: string }): Promise<unknown>;
}
