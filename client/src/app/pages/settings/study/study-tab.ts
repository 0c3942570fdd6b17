import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { formatMinutesText } from '#contract/rules/minutes-text';
import { Fa } from '#app/shared/persian/fa';
import { Icon } from '#app/shared/widgets/icon/icon';
import { SettingsStore } from '../settings-store';
import { studyField, type StudyKind } from '../study-steps';

const rows: { kind: StudyKind; icon: string; tone: string; title: string; desc: string; step: number }[] = [
  {
    kind: 'focus',
    icon: 'clock',
    tone: 'var(--color-primary)',
    title: 'مدت تمرکز',
    desc: 'طول هر دوره مطالعه',
    step: 5,
  },
  {
    kind: 'break',
    icon: 'break',
    tone: 'var(--color-success)',
    title: 'مدت استراحت',
    desc: 'فاصله بین دوره‌های مطالعه',
    step: 1,
  },
  { kind: 'goal', icon: 'target', tone: 'var(--color-warning)', title: 'هدف روزانه', desc: '', step: 15 },
];

/** The usual lengths of the timer, and the day's goal. */
@Component({
  selector: 'app-study-tab',
  imports: [Fa, Icon],
  templateUrl: './study-tab.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class StudyTab {
  protected readonly store = inject(SettingsStore);
  private readonly goalLabel = computed(
    () => `معادل ${formatMinutesText(this.store.study().dailyGoalMinutes)} در روز`,
  );
  protected readonly rows = computed(() =>
    rows.map(row => ({
      ...row,
      desc: row.desc || this.goalLabel(),
      minutes: this.store.study()[studyField(row.kind)],
    })),
  );
}
