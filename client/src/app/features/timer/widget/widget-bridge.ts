import { inject, InjectionToken } from '@angular/core';
import { PhoneBridge } from '#app/core/phone/phone-bridge';
import type { Listener } from '#app/core/phone/phone-plugins';
import type { WidgetPayload } from './widget-payload';
import type { WidgetTimer } from './widget-timer';

export interface WidgetStatus {
  /** Whether the widget already holds data. */
  hasData?: boolean;
  /** How many widgets stand on the home screen. */
  placed?: number;
  /** Whether the launcher accepts a request to place one. */
  pinSupported?: boolean;
}

interface WidgetPlugin {
  update(payload: WidgetPayload): Promise<void>;
  timer(timer: WidgetTimer): Promise<void>;
  clear(): Promise<void>;
  status(): Promise<WidgetStatus>;
  requestPin(): Promise<{ requested: boolean }>;
  addListener(event: 'widgetPlaced', listener: () => void): Promise<Listener>;
}

/** The way to the home-screen widget, which only Android phones have. Any call can fail. */
export interface WidgetBridge extends Pick<WidgetPlugin, 'update' | 'timer' | 'clear' | 'status'> {
  readonly enabled: boolean;
  requestPin(): Promise<boolean>;
  onPlaced(listener: () => void): void;
}

export const WIDGET_BRIDGE = new InjectionToken<WidgetBridge>('WIDGET_BRIDGE', {
  providedIn: 'root',
  factory: () => {
    const phone = inject(PhoneBridge);
    const plugin = phone.plugin<WidgetPlugin>('KetavoWidget');
    return {
      enabled: phone.isNative && phone.platform === 'android',
      update: payload => plugin.update(payload),
      timer: timer => plugin.timer(timer),
      clear: () => plugin.clear(),
      status: () => plugin.status(),
      requestPin: async () => Boolean((await plugin.requestPin()).requested),
      onPlaced: listener => void plugin.addListener('widgetPlaced', listener).catch(() => undefined),
    };
  },
});
