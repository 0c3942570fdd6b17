import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { map, of, switchMap } from 'rxjs';
import { gradeNames, studyTrackNames } from '#contract/rules/school';
import { AnalyticsEvent } from '#app/core/analytics/analytics-event';
import { AnalyticsService } from '#app/core/analytics/analytics-service';
import { AnalyticsTag } from '#app/core/analytics/analytics-tag';
import { envelopeMessage, errorMessage } from '#app/core/api/error-message';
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
  private readonly profile = inject(ProfileService);
  private readonly analytics = inject(AnalyticsService);
  private readonly router = inject(Router);
  private readonly params = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly gradeNames = gradeNames;
  protected readonly studyTrackNames = studyTrackNames;
  protected readonly grade = signal('');
  protected readonly field = signal('');
  /** Stays set while the page is left. */
  protected readonly saving = signal(false);
  protected readonly error = signal('');

  protected save() {
    const [grade, field] = [this.grade().trim(), this.field().trim()];
    if (!this.session.user() || (!grade && !field)) return this.finish('skipped');
    this.saving.set(true);
    this.error.set('');
    const chosen = { grade: grade || null, field: field || null };
    this.wholeUser()
      .pipe(
        switchMap(user =>
          user
            ? this.profile.updateProfile({ ...toProfileUpdate(toProfileForm(user)), ...chosen })
            : of({ success: false, data: null, message: null, errorCode: null, errors: null }),
        ),
      )
      .subscribe({
        next: reply => {
          if (!reply.success) return this.fail(envelopeMessage(reply, FALLBACK));
          if (reply.data) this.session.updateUserCache(reply.data);
          this.finish('filled');
        },
        error: (failure: unknown) => this.fail(errorMessage(failure, FALLBACK)),
      });
  }

  protected finish(result: 'filled' | 'skipped') {
    this.analytics.track(AnalyticsEvent.ProfileSetupCompleted, { [AnalyticsTag.Result]: result });
    void this.router.navigateByUrl(safeReturnUrl(this.params.get('returnUrl')), { replaceUrl: true });
  }

  /** The update replaces the whole profile, of which the device may remember only a part. */
  private wholeUser() {
    if (this.session.profileLoaded()) return of(this.session.user());
    return this.session.loadCurrentUser().pipe(map(reply => (reply?.success ? reply.data : null)));
  }

  private fail(message: string) {
    this.saving.set(false);
    this.error.set(message);
  }
}
