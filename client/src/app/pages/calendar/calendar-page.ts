/*
 * Shows the calendar in one of four views and ties the header, the views and the event editor
 * together. The date and the view live in the store this component provides, so they last as long
 * as the page; the page itself keeps the running clock and what is being edited. Steps and taps
 * write to the store, whose signals bring the new label, tab and events back here.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  signal,
} from '@angular/core';
import { Router } from '@angular/router';
import type { CalendarEvent } from '#contract/calendar';
import { PushPromptScheduler } from '#app/features/push/prompt/push-prompt-scheduler';
import { jalaliToDate, toJalali } from '#app/shared/persian/jalali';
import { BackButton } from '#app/shared/widgets/back-button/back-button';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Tabs } from '#app/shared/widgets/tabs/tabs';
import { type CalendarView, headerLabel, startOfDay, stepDate } from './calendar-dates';
import { CalendarStore } from './calendar-store';
import { EventEditor } from './event-editor/event-editor';
import { HoursView } from './hours-view/hours-view';
import { MonthView } from './month-view/month-view';
import { YearView } from './year-view/year-view';

/**
 * In the order of `viewNames`, since the index of a tab is looked up here both ways: 2 is 'month'
 * and also 'ماه'.
 */
const VIEWS: readonly CalendarView[] = ['day', 'week', 'month', 'year'];
const CLOCK_MS = 30_000;
const NEW_EVENT_HOUR = 9;

/** An own event, or the moment at which a new one begins. */
type Edited = { event: CalendarEvent } | { start: Date; isHourChosen: boolean };

/** The student's events and study, by the Iranian calendar and this device's clock. */
@Component({
  selector: 'app-calendar',
  imports: [BackButton, EventEditor, HoursView, Icon, MonthView, Tabs, UiButton, YearView],
  providers: [CalendarStore],
  templateUrl: './calendar-page.html',
  styleUrl: './calendar-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CalendarPage {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly router = inject(Router);
  private readonly pushPrompt = inject(PushPromptScheduler);
  protected readonly store = inject(CalendarStore);
  protected readonly view = this.store.view;
  protected readonly selectedDate = this.store.selectedDate;
  protected readonly nowDate = signal(new Date());
  protected readonly edited = signal<Edited | null>(null);

  protected readonly viewNames = ['روز', 'هفته', 'ماه', 'سال'];
  protected readonly viewIndex = computed(() => VIEWS.indexOf(this.view()));
  protected readonly headerLabel = computed(() => headerLabel(this.selectedDate(), this.view()));

  constructor() {
    const clock = setInterval(() => this.nowDate.set(new Date()), CLOCK_MS);
    // Without this the interval would outlive the page and go on setting its signal.
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
  }

  protected showView(index: number) {
    this.store.showView(VIEWS[index]!);
  }

  protected goToday() {
    this.store.selectDate(new Date());
  }

  protected step(by: 1 | -1) {
    // In the month and year views this lands on the first day of the neighbouring one, not on the
    // same day number.
    this.store.selectDate(stepDate(this.selectedDate(), this.view(), by));
  }

  /** From the month to the day. */
  protected selectDate(date: Date) {
    this.store.selectDate(date);
    // A date picked in another view changes the date but leaves the view as it is.
    if (this.view() === 'month') this.store.showView('day');
  }

  protected goToMonth(month: number) {
    // Months count from 1 here, and the year is the Jalali one of the selected date.
    this.store.selectDate(jalaliToDate(toJalali(this.selectedDate()).jy, month, 1));
    this.store.showView('month');
  }

  protected openCreate(date: Date, hour?: number) {
    // Dropping the minutes first makes a new event begin on the full hour. `??` keeps a tapped
    // hour of 0, so midnight does not turn into 9.
    const start = startOfDay(date);
    start.setHours(hour ?? NEW_EVENT_HOUR);
    this.edited.set({ start, isHourChosen: hour !== undefined });
  }

  /** Or an event at another hour would seem lost, and be entered again. */
  protected show({ id }: CalendarEvent) {
    const look = () =>
      this.host
        .querySelector(`[data-event="${id}"]`)
        ?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    // The element of an event just saved may not exist before the next render. The injector is
    // passed since this runs outside an injection context. If the event is not drawn in the
    // current view, the query finds nothing and nothing scrolls.
    afterNextRender(look, { injector: this.injector });
  }

  protected offerPush({ reminderMinutes }: CalendarEvent) {
    if (reminderMinutes !== 0) this.pushPrompt.offerInContext('calendar-reminder');
  }

  /** Study that has begun is seen where it was logged; what lies ahead cannot be. */
  protected handleEventClick(event: CalendarEvent) {
    // Own events open in the editor whether past or to come. For the other kinds, a click on one
    // that still lies ahead does nothing.
    if (event.sourceType === 'event') this.edited.set({ event });
    else if (Date.parse(event.startAt) <= Date.now()) void this.router.navigate(['/activity']);
  }
}
