import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  output,
  runInInjectionContext,
  signal,
} from '@angular/core';
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import {
  actTypes,
  type CalendarActivityType,
  DEFAULT_REMINDER,
  evColors,
  remindOpts,
} from '#contract/rules/calendar-event';
import { HOUR_MS } from '#contract/rules/tehran-day';
import { isUnauthorized } from '#app/core/api/error-message';
import { Draft } from '#app/core/drafts/draft';
import { ColorChoice } from '#app/shared/forms/color-choice/color-choice';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Select, type SelectOption } from '#app/shared/forms/select/select';
import { Switch } from '#app/shared/forms/switch';
import { jalaliMonthNames } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { isoDayKey, toJalali } from '#app/shared/persian/jalali';
import { readDay } from '#app/shared/persian/month-days';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { JalaliCalendar } from '#app/shared/widgets/jalali-calendar/jalali-calendar';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { timeText } from '../calendar-dates';
import { CalendarStore } from '../calendar-store';
import { eventColor } from '../event-box';
import { PickerPanel } from '../pickers/picker-panel';
import { TimePicker } from '../pickers/time-picker';
import { toRequest } from './event-draft';

/** Makes a new event that begins at `start`, or changes an own one. It is made anew for each. */
@Component({
  selector: 'app-event-editor',
  imports: [
    ColorChoice,
    Fa,
    Field,
    FieldControl,
    Icon,
    JalaliCalendar,
    PickerPanel,
    Select,
    Sheet,
    Spinner,
    Switch,
    TimePicker,
    UiButton,
  ],
  templateUrl: './event-editor.html',
  styleUrl: './event-editor.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EventEditor implements OnInit {
  private readonly store = inject(CalendarStore);
  private readonly injector = inject(Injector);
  readonly event = input<CalendarEvent | null>(null);
  readonly start = input<Date | null>(null);
  readonly closed = output();
  /** After `closed`. */
  readonly created = output<CalendarEvent>();

  private readonly begin = computed(() => {
    const event = this.event();
    return event ? new Date(event.startAt) : (this.start() ?? new Date());
  });
  private readonly end = computed(() => {
    const event = this.event();
    return event ? new Date(event.endAt) : new Date(this.begin().getTime() + HOUR_MS);
  });
  /** Stays on the device until the student closes the form. */
  protected draft!: Draft<'title' | 'subject' | 'notes'>;
  protected readonly mDate = linkedSignal(() => isoDayKey(this.begin()));
  protected readonly mStart = linkedSignal(() => timeText(this.begin()));
  protected readonly mEnd = linkedSignal(() => timeText(this.end()));
  protected readonly mAllDay = linkedSignal(() => this.event()?.isAllDay ?? false);
  protected readonly mType = linkedSignal(
    () => (this.event()?.activityType ?? '') as CalendarActivityType | '',
  );
  protected readonly mReminder = linkedSignal(
    () => (this.event()?.reminderMinutes ?? DEFAULT_REMINDER) as CalendarEventRequest['reminderMinutes'],
  );
  protected readonly mColor = linkedSignal<string>(() => {
    const event = this.event();
    return event ? eventColor(event) : evColors[0];
  });

  protected readonly dateText = computed(() => {
    const day = readDay(this.mDate());
    if (!day) return 'انتخاب تاریخ';
    const { jy, jm, jd } = toJalali(day);
    return `${jy} ${jalaliMonthNames[jm - 1]} ${jd}`;
  });
  protected readonly picking = signal<'date' | 'start' | 'end' | null>(null);

  protected readonly typeOptions: SelectOption<CalendarActivityType | ''>[] = [
    { value: '', label: 'انتخاب نوع...' },
    ...actTypes.map(name => ({ value: name, label: name })),
  ];
  protected readonly remindOpts = remindOpts;
  protected readonly evColors = evColors;
  /** The pages of years begin with 1400. */
  protected readonly firstYear = 1400;
  protected readonly stepLabels = {
    day: ['ماه قبل', 'ماه بعد'],
    month: ['سال قبل', 'سال بعد'],
    year: ['صفحه قبل', 'صفحه بعد'],
  } as const;

  private before!: CalendarEventRequest;

  ngOnInit() {
    const event = this.event();
    const { title = '', subjectName, notes } = event ?? {};
    const texts = { title, subject: subjectName ?? '', notes: notes ?? '' };
    this.before = this.request(texts);
    this.draft = runInInjectionContext(this.injector, () => new Draft('event', texts, event?.id, false));
    // The answer to its first save was lost, and the calendar shows that the server has it.
    const stored = this.store.events().find(({ id }) => id === this.draft.newId);
    if (!event && stored?.title === this.draft.fields.title().trim()) this.draft.clear();
  }

  protected close() {
    this.draft.discard();
    this.closed.emit();
  }

  protected saveEvent() {
    if (!this.draft.fields.title().trim()) return;
    const event = this.event();
    const request = this.request();
    const reply = event
      ? this.store.update(event.id, request, this.before)
      : this.store.create(request, this.draft.newId);
    this.draft.save(reply, {
      done: stored => {
        const isEdited = JSON.stringify(this.request()) !== JSON.stringify(request);
        if (isEdited) return; // while the server was asked, and still to be saved
        this.close();
        if (!event) this.created.emit(stored);
      },
      failed: isUnauthorized,
      fallback: event ? 'رویداد ذخیره نشد. دوباره امتحان کن.' : 'رویداد ثبت نشد. دوباره امتحان کن.',
    });
  }

  private request(texts = this.draft.typed()): CalendarEventRequest {
    return toRequest({
      ...texts,
      date: this.mDate(),
      start: this.mStart(),
      end: this.mEnd(),
      isAllDay: this.mAllDay(),
      activityType: this.mType(),
      reminder: this.mReminder(),
      color: this.mColor(),
    });
  }

  protected deleteEvent(event: CalendarEvent) {
    this.draft.saving.run(this.store.delete(event.id), {
      done: () => this.close(),
      failed: isUnauthorized,
      fallback: 'رویداد حذف نشد. دوباره امتحان کن.',
    });
  }

  protected pickTime(target: 'start' | 'end', time: string) {
    (target === 'start' ? this.mStart : this.mEnd).set(time);
    this.picking.set(null);
  }

  protected pickDate(day: string) {
    this.mDate.set(day);
    this.picking.set(null);
  }
}
