/*
 * Loads the student's settings from the server, gives them out as signals by group, and saves
 * changes to them. The loaded record is the one shared state: notifications, study and privacy are
 * all computed from it, so a change to it shows everywhere at once. A change is written there
 * first, then sent, and then replaced by the server's reply or by the values from before. Each
 * group has its own saving state, so saving one does not lock the others. No change is accepted
 * until the record has come.
 */
import { computed, inject, Injectable, type Signal } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';
import { openProfile } from '#contract/rules/privacy';
import type {
  NotificationPreferences,
  PrivacyFlags,
  StudyPreferences,
  UserSettings,
} from '#contract/settings';
import { loading } from '#app/core/api/loading';
import { type Saving, saving } from '#app/core/api/saving';
import { toPrivacyFlags } from '#app/core/profile/profile-form';
import { ProfileService } from '#app/core/profile/profile-service';
import { revalidation } from '#app/core/revalidation';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UserSettingsService } from '#app/core/settings/user-settings-service';
import { SettingsToasts } from './settings-toast';
import { afterStep, type StudyKind } from './study-steps';

/** Shown, and not to be changed, until the server has said how it is. */
const usual: UserSettings = {
  ...openProfile,
  notifications: {
    studyReminder: true,
    followers: true,
    leaderboard: true,
    dailyRoom: true,
    calendarReminder: true,
  },
  study: { pomodoroFocusMinutes: 25, pomodoroBreakMinutes: 5, dailyGoalMinutes: 180 },
};

/** What the server keeps of the student's settings. A change shows at once, and goes back when it is refused. */
@Injectable()
export class SettingsStore {
  private readonly server = inject(UserSettingsService);
  private readonly profiles = inject(ProfileService);
  private readonly session = inject(AuthSessionService);
  private readonly toasts = inject(SettingsToasts);

  private readonly loaded = loading({
    // `complete` throws inside `map`, which makes the request fail. A partial reply thus ends as a
    // load error and does not become the settings.
    ask: () => this.server.getSettings().pipe(map(complete)),
    reloadOn: revalidation,
    fallback: 'تنظیمات باز نشد.',
  });
  readonly loadError = this.loaded.error;
  readonly loading = computed(() => this.loaded.phase() === 'loading' && this.loaded.busy());
  /**
   * Gives the readers something to show before the first answer. `isKnown` tells the two apart,
   * and keeps these values from being edited and sent as if they were the student's.
   */
  private readonly settings = computed(() => this.loaded.data() ?? usual);
  private readonly isKnown = computed(() => this.loaded.data() !== undefined);

  readonly notif = computed(() => this.settings().notifications);
  readonly study = computed(() => this.settings().study);
  readonly privacy = computed(() => toPrivacyFlags(this.settings()));

  private readonly savingPrivacy = saving();
  private readonly savingNotif = saving();
  private readonly savingStudy = saving();
  /**
   * `free` takes `busy` out of its argument as the class is built, so the saving fields have to
   * stand above these three.
   */
  readonly canChangePrivacy = this.free(this.savingPrivacy);
  readonly canChangeNotifications = this.free(this.savingNotif);
  readonly canChangeStudy = this.free(this.savingStudy);

  loadSettings() {
    this.loaded.reload();
  }

  togglePrivacy(key: keyof PrivacyFlags) {
    if (!this.canChangePrivacy()) return;
    // A new object with one flag turned over. The old one stays as it was and is still needed,
    // both for the request and for going back.
    const flags = { ...this.privacy(), [key]: !this.privacy()[key] };
    // Privacy flags lie at the top level of the settings, so they are passed without a group name,
    // unlike notifications and study. The reply is a user: it goes to the session's cache first,
    // and is then laid over the flags that were sent, so a flag missing from it keeps the value
    // just chosen.
    this.save(
      this.savingPrivacy,
      this.privacy(),
      flags,
      this.profiles.updatePrivacy(flags, this.privacy()).pipe(
        tap(user => this.session.updateUserCache(user)),
        map(user => toPrivacyFlags({ ...flags, ...user })),
      ),
      () => this.toasts.show('ذخیره شد'),
    );
  }

  toggleNotif(key: keyof NotificationPreferences) {
    if (!this.canChangeNotifications()) return;
    const notifications = { ...this.notif(), [key]: !this.notif()[key] };
    const request = this.server
      .updateNotifications(notifications, this.notif())
      .pipe(map(notifications => ({ notifications })));
    // `this.notif()` is read as the call is made, before `save` shows the change, so it still
    // holds the old values.
    this.save(this.savingNotif, { notifications: this.notif() }, { notifications }, request, () =>
      this.toasts.show('ذخیره شد'),
    );
  }

  bumpStudy(kind: StudyKind, delta: number) {
    if (!this.canChangeStudy()) return;
    const study = afterStep(this.study(), kind, delta);
    // No result from `afterStep` means that there is nothing to change, so no request is made. A
    // step that is saved brings no toast either, unlike the switches.
    if (!study) return;
    this.save(
      this.savingStudy,
      { study: this.study() },
      { study },
      this.server.updateStudy(study, this.study()).pipe(map(study => ({ study }))),
    );
  }

  /** For the file that the student can download. */
  exported(): { notifications: NotificationPreferences; study: StudyPreferences; privacy: PrivacyFlags } {
    return { notifications: this.notif(), study: this.study(), privacy: this.privacy() };
  }

  private free({ busy }: Saving): Signal<boolean> {
    return computed(() => this.isKnown() && !busy());
  }

  private save(
    group: Saving,
    before: Partial<UserSettings>,
    after: Partial<UserSettings>,
    request: Observable<Partial<UserSettings>>,
    done?: () => void,
  ) {
    // Replaces whole top-level groups: with `{ study }` the study group is exchanged, and
    // notifications and privacy stay as they are at that moment.
    const show = (part: Partial<UserSettings>) => this.loaded.change(settings => ({ ...settings, ...part }));
    show(after);
    group.run(request, {
      done: stored => {
        show(stored); // with what another device has changed
        done?.();
      },
      failed: failure => {
        // Puts back only the group of this save, so a change to another group made in the meantime
        // is kept.
        show(before);
        this.toasts.fail(failure);
        return true;
      },
    });
  }
}

/** A reply without one of the groups would let the next tap save values that nobody chose. */
function complete(settings: UserSettings): UserSettings {
  // The type says that these are booleans, but a reply can lack one, which then shows up as
  // undefined. For example, a reply with both groups but without one privacy flag is refused just
  // like a reply without `study`.
  const flags = Object.values(toPrivacyFlags(settings));
  if (!settings.notifications || !settings.study || flags.includes(undefined as never)) {
    throw new Error('The settings are incomplete.');
  }
  return settings;
}
