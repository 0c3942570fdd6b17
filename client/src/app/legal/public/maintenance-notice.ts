import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Icon } from '#app/shared/widgets/icon/icon';

/** Tells visitors of a public page that the service is being updated. */
@Component({
  selector: 'app-maintenance-notice',
  imports: [Icon],
  template: `
    <app-icon name="tool" size="18" />
    {{ message() || 'کتاوو در حال به‌روزرسانی است — ورود و ثبت‌نام موقتاً در دسترس نیست.' }}
  `,
  styleUrl: './maintenance-notice.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'status' },
})
export class MaintenanceNotice {
  readonly message = input<string | null>();
}
