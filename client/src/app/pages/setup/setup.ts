import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { of, switchMap } from 'rxjs';
import { gradeNames, studyTrackNames } from '#contract/rules/school';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { AnalyticsTag } from '#app/core/tracking/analytics-tag';
import { saving } from '#app/core/api/saving';
import { safeReturnUrl } from '#app/core/navigation/safe-return-url';
import { toProfileForm, toProfileUpdate } from '#app/core/profile/profile-form';
import { ProfileService } from '#app/core/profile/profile-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ChoiceGroup } from './choice-group';

const FALLBACK = 'ذخیره اطلاعات انجام نشد.';

/** Asks a new user for grade and field, either of which may be left out. */
@Component({
  selector: 'app-setup',
  imports: [ChoiceGroup, Icon, UiButton],
  templateUrl: './setup.html',
  styleUrl: './setup.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Setup {
  private readonly session = inject(AuthSessionService);
  private readonly profiles = inject(ProfileService);
  private readonly analytics = inject(AnalyticsService);
  private readonly router = inject(Router);
  private readonly params = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly gradeNames = gradeNames;
  protected readonly studyTrackNames = studyTrackNames;
  protected readonly grade = signal('');
  protected readonly field = signal('');
  protected readonly request = saving();
  private readonly leaving = signal(false);
  protected readonly busy = computed(() => this.request.busy() || this.leaving());

  protected save() {
    const [grade, field] = [this.grade().trim(), this.field().trim()];
    if (!this.session.user() || (!grade && !field)) return this.finish('skipped');
    const chosen = { grade: grade || null, field: field || null };
    const request = this.wholeUser().pipe(
      switchMap(user => {
        if (!user) throw new Error('no profile to complete');
        const before = toProfileUpdate(toProfileForm(user));
        return this.profiles.updateProfile({ ...before, ...chosen }, before);
      }),
    );
    this.request.run(request, {
      fallback: FALLBACK,
      done: user => {
        this.session.updateUserCache(user);
        this.leaving.set(true);
        this.finish('filled');
      },
    });
  }

  protected finish(result: 'filled' | 'skipped') {
    this.analytics.track(AnalyticsEvent.ProfileSetupCompleted, { [AnalyticsTag.Result]: result });
    void this.router.navigateByUrl(safeReturnUrl(this.params.get('returnUrl')), { replaceUrl: true });
  }

  /** The update replaces the whole profile, of which the device may remember only a part. */
  private wholeUser() {
    if (this.session.profileLoaded()) return of(this.session.user());
    return this.session.loadCurrentUser();
  }
}
