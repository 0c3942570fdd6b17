/*
 * Collects a category and an optional description about one member and sends them to the rooms
 * API. The categories are fetched through `loading`, `submit` sends the report through `saving`,
 * and `done` turns true when that calls back.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { REPORT_MAX } from '#contract/rules/room';
import { loading } from '#app/core/api/loading';
import { saving } from '#app/core/api/saving';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';

/** Tells the support staff about a member of a room. Nobody learns what comes of it. */
@Component({
  selector: 'report-sheet',
  imports: [Field, FieldControl, Icon, Sheet, UiButton],
  templateUrl: './report-sheet.html',
  styleUrl: './report-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ReportSheet {
  private readonly api = inject(RoomsApi);

  readonly roomId = input.required<string>();
  readonly memberId = input.required<string>();
  readonly memberName = input('');
  readonly closed = output();

  protected readonly MAX = REPORT_MAX;
  protected readonly categories = loading({
    ask: () => this.api.getReportCategories(),
    fallback: 'دسته‌های گزارش بارگذاری نشد.',
  });
  protected readonly chosen = signal('');
  protected readonly description = signal('');
  /**
   * Counts what has been typed, outer spaces included, against the limit: 12 characters put 12
   * before the slash.
   */
  protected readonly remaining = computed(() => `${this.description().length} / ${REPORT_MAX}`);
  protected readonly saving = saving();
  protected readonly done = signal(false);

  protected submit() {
    const category = this.chosen();
    const description = this.description().trim();
    // A report needs a category; its description may stay empty.
    if (!category) return;
    // Spreading an empty string adds no keys, so a description of nothing but spaces leaves the
    // field out of the request instead of sending it blank.
    const report = { reportedUserId: this.memberId(), category, ...(description && { description }) };
    this.saving.run(this.api.submitReport(this.roomId(), report), {
      done: () => this.done.set(true),
      fallback: 'ارسال گزارش ناموفق بود.',
    });
  }
}
