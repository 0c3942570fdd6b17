/** The phone's plugins, as far as the app uses them. Any call can fail, and does on the web. */

export interface Listener {
  /**
   * Takes away just the listener whose registration gave this object.
   */
  remove(): Promise<void>;
}

export interface AppPlugin {
  exitApp(): Promise<void>;
  /**
   * Undefined when no link launched the app. After a reload it still gives the old link, so
   * callers have to tell a reload apart.
   */
  getLaunchUrl(): Promise<{ url: string } | undefined>;
  /**
   * canGoBack decides how a call's page is left: through the history, or by navigating to the
   * room.
   */
  addListener(event: 'backButton', listener: (press: { canGoBack: boolean }) => void): Promise<Listener>;
  addListener(event: 'appUrlOpen', listener: (link: { url: string }) => void): Promise<Listener>;
  addListener(event: 'appStateChange', listener: (state: { isActive: boolean }) => void): Promise<Listener>;
  addListener(event: 'pause' | 'resume', listener: () => void): Promise<Listener>;
}

/**
 * The status asked for and the one reported have the same shape, so both can feed the same
 * handling.
 */
export interface NetworkPlugin {
  getStatus(): Promise<{ connected: boolean }>;
  addListener(
    event: 'networkStatusChange',
    listener: (status: { connected: boolean }) => void,
  ): Promise<Listener>;
}

export interface StatusBarPlugin {
  setStyle(options: { style: 'DARK' | 'LIGHT' | 'DEFAULT' }): Promise<void>;
  /**
   * Called on Android only; elsewhere just the style is set.
   */
  setBackgroundColor(options: { color: string }): Promise<void>;
}

export interface SplashScreenPlugin {
  hide(): Promise<void>;
}

export interface KeyboardPlugin {
  /**
   * The first and last event frame the time in which the body carries its keyboard class; the
   * middle one is the moment to scroll.
   */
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

/**
 * Any part may be missing, and data is unknown, so its shape has to be checked before use.
 */
export interface ReceivedPush {
  title?: string;
  body?: string;
  data?: unknown;
}

/**
 * Both prompt answers mean that the user can still be asked.
 */
type PermissionAnswer = { receive: 'granted' | 'denied' | 'prompt' | 'prompt-with-rationale' };

/**
 * register gives no token itself. The token or the failure comes as an event, so listen for both
 * before calling it.
 */
export interface PushPlugin {
  checkPermissions(): Promise<PermissionAnswer>;
  requestPermissions(): Promise<PermissionAnswer>;
  register(): Promise<void>;
  unregister(): Promise<void>;
  createChannel(channel: object): Promise<void>;
  addListener(event: 'registration', listener: (token: { value: string }) => void): Promise<Listener>;
  addListener(event: 'registrationError', listener: (failure: { error: string }) => void): Promise<Listener>;
  addListener(event: 'pushNotificationReceived', listener: (push: ReceivedPush) => void): Promise<Listener>;
  /**
   * The push is wrapped in notification here, whereas a received one is handed over directly.
   */
  addListener(
    event: 'pushNotificationActionPerformed',
    listener: (tap: { notification: ReceivedPush }) => void,
  ): Promise<Listener>;
}

export interface AppSettingsPlugin {
  /**
   * A phone without push can answer false, which differs from a call that fails.
   */
  pushAvailable(): Promise<{ available: boolean }>;
  openNotificationSettings(): Promise<void>;
}

export interface StoreRatingPlugin {
  /** The store that installed the app, by its channel id. */
  installChannel(): Promise<{ channel?: string | null }>;
  /**
   * Tells where the page has opened, unlike openReviewPage, which only tells that it is done.
   */
  openAppPage(): Promise<StorePage>;
  /** Where the user can rate the app. */
  openReviewPage(): Promise<void>;
  isDebugBuild(): Promise<{ debug: boolean }>;
}

export interface StorePage {
  /** Where the page has opened, such as in the store's own app. */
  openedIn: string;
}
