/*
 * Edits one calendar event in a sheet, new or existing, on top of a draft that outlives a reload.
 * On init the inputs become a record, and from then on the fields read and write the draft, not
 * the event. Saving sends the draft through the store; on success the form closes and tells its
 * parent, unless something was typed meanwhile. On failure it stays open with the draft kept.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  Injector,
  input,
  type OnInit,
  output,
  runInInjectionContext,
  signal,
} from '@angular/core';
import type { CalendarEvent, CalendarEventRequest } from '#contract/calendar';
import { actTypes, type CalendarActivityType, evColors, remindOpts } from '#contract/rules/calendar-event';
import { isUnauthorized } from '#app/core/api/error-message';
import { RecordDraft } from '#app/core/drafts/record-draft';
import { ColorButton } from '#app/shared/forms/color-button/color-button';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Select, type SelectOption } from '#app/shared/forms/select/select';
import { Switch } from '#app/shared/forms/switch';
import { jalaliMonthNames } from '#app/shared/persian/dates';
import { Fa } from '#app/shared/persian/fa';
import { toJalali } from '#app/shared/persian/jalali';
import { readDay } from '#app/shared/persian/month-days';
import { UnsavedOffer } from '#app/shared/forms/unsaved-offer/unsaved-offer';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { JalaliCalendar } from '#app/shared/widgets/jalali-calendar/jalali-calendar';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { CalendarStore } from '../calendar-store';
import { PickerPanel } from '../pickers/picker-panel';
import { TimePicker } from '../pickers/time-picker';
import { draftOf, type EventDraft, newEvent, toRequest } from './event-draft';

/** What was typed into a new event comes back with its time, or at the hour that was tapped since. */
class OpenEvent extends RecordDraft<EventDraft, CalendarEvent> {
  /**
   * To be set before `restore` is called, which reads it.
   */
  isHourChosen = false;

  override edit(change: Partial<EventDraft>) {
    // For a new event the three times go along with each change, even when only the title was
    // typed. A title typed at 15:00 thus comes back at 15:00, though the form was reopened at 9.
    // `change` is spread last, so a newly picked time wins.
    super.edit(this.stored() ? change : { ...this.times(), ...change });
  }

  override restore(key?: string) {
    // Read first, since restoring may put the older times in their place. A tapped hour is then
    // written over what came back.
    const times = this.times();
    super.restore(key);
    if (this.isHourChosen) this.edit(times);
  }

  private times() {
    const { mDate, mStart, mEnd } = this.value();
    return { mDate, mStart, mEnd };
  }
}

/** Makes a new event that begins at `start`, or changes an own one. It is made anew for each. */
@Component({
  selector: 'app-event-editor',
  imports: [
    ColorButton,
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
    UnsavedOffer,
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
  /** The student has tapped that hour, and not just the button for a new event. */
  readonly isHourChosen = input(false);
  readonly closed = output();
  /** New or changed, after `closed`. */
  readonly saved = output<CalendarEvent>();
  /** After `saved`. */
  readonly created = output<CalendarEvent>();

  /** Stays on the device until the student closes the form. */
  protected draft!: OpenEvent;
  /**
   * The draft exists only from `ngOnInit` on, so this must not be read earlier; being lazy, the
   * signal can be declared here.
   */
  protected readonly form = computed(() => this.draft.value());
  protected readonly dateText = computed(() => {
    const day = readDay(this.form().mDate);
    if (!day) return 'انتخاب تاریخ';
    const { jy, jm, jd } = toJalali(day);
    return `${jy} ${jalaliMonthNames[jm - 1]} ${jd}`;
  });
  /**
   * Which picker is open; `null` when none is.
   */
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

  /**
   * The event as it was on opening, sent along with an update. It goes through the same conversion
   * as the edited draft, so the two bodies differ just where a field does. Stays `undefined` for a
   * new event.
   */
  private before?: CalendarEventRequest;

  ngOnInit() {
    const event = this.event();
    const record = event ? draftOf(event) : newEvent(this.start() ?? new Date());
    if (event) this.before = toRequest(record);
    // Inputs have no values yet in the constructor, and `ngOnInit` runs outside an injection
    // context, so the draft is given one here.
    this.draft = runInInjectionContext(this.injector, () => new OpenEvent('event', record, event));
    this.draft.isHourChosen = this.isHourChosen();
  }

  protected close() {
    // Discarded on every way out, after a save or a deletion too, or the typed text would come
    // back in the next form.
    this.draft.discard();
    this.closed.emit();
  }

  protected saveEvent() {
    // A title of mere spaces sends nothing, as `toRequest` would trim it to ''.
    if (!this.form().mTitle.trim()) return;
    const event = this.event();
    // Goes by `stored` and not by the `event` input: a new event that was saved while the form
    // stayed open is updated the next time. `key` is sent as the id of a new one.
    const ask = (form: EventDraft, stored: CalendarEvent | null, key: string) =>
      stored
        ? this.store.update(stored.id, toRequest(form), this.before)
        : this.store.create(toRequest(form), key);
    this.draft.saveRecord(ask, {
      done: stored => {
        if (this.draft.isEdited()) return; // while the server was asked, and still to be saved
        this.close();
        this.saved.emit(stored);
        // `event` is still null if the form was opened for a new event, so this fires once it
        // closes, even when the last request was an update.
        if (!event) this.created.emit(stored);
      },
      failed: isUnauthorized,
      fallback: event ? 'رویداد ذخیره نشد. دوباره امتحان کن.' : 'رویداد ثبت نشد. دوباره امتحان کن.',
    });
  }

  protected deleteEvent(event: CalendarEvent) {
    // The form closes only when the server has deleted the event; after a failure it stays open
    // with its edits.
    this.draft.saving.run(this.store.delete(event.id), {
      done: () => this.close(),
      failed: isUnauthorized,
      fallback: 'رویداد حذف نشد. دوباره امتحان کن.',
    });
  }

  protected pickTime(target: 'mStart' | 'mEnd', time: string) {
    // `target` names the field to change. The picker closes right after, as one choice is enough.
    this.draft.edit({ [target]: time });
    this.picking.set(null);
  }

  protected pickDate(day: string) {
    this.draft.edit({ mDate: day });
    this.picking.set(null);
  }
}
