import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { debounceTime, distinctUntilChanged, of, Subject, switchMap } from 'rxjs';
import type { CitySuggestion } from '#contract/geo';
import type { ProfileForm } from '#app/core/profile/profile-form';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { CityDirectory } from './city-directory';

const DEBOUNCE_MS = 300;

/** A city, written freely or chosen from those that the server suggests. */
@Component({
  selector: 'city-field',
  imports: [Field, FieldControl],
  templateUrl: './city-field.html',
  styleUrl: './city-field.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CityField {
  readonly city = input.required<string>();
  /** Of a chosen one. */
  readonly cityId = input.required<string | null>();
  readonly chosen = output<Pick<ProfileForm, 'city' | 'cityId' | 'provinceId'>>();

  protected readonly suggestions = signal<readonly CitySuggestion[]>([]);
  /** The one that the arrow keys have reached. */
  protected readonly active = signal(-1);
  protected readonly hint = computed(() => {
    if (this.cityId()) return 'از فهرست شهرها انتخاب شده';
    return this.city().trim() ? 'از فهرست انتخاب کن تا استان و شهرت دقیق ثبت شود.' : '';
  });
  private readonly typed = new Subject<string>();
  /** Whoever has chosen or left the field wants no list any more, though one may be on its way. */
  private isWanted = false;

  constructor() {
    const directory = inject(CityDirectory);
    this.typed
      .pipe(
        debounceTime(DEBOUNCE_MS),
        distinctUntilChanged(),
        switchMap(text => (text.trim() ? directory.searchCities(text) : of([]))),
        takeUntilDestroyed(),
      )
      .subscribe(cities => this.isWanted && this.show(cities));
  }

  protected type(city = '') {
    this.isWanted = true;
    this.chosen.emit({ city, cityId: null, provinceId: null });
    this.typed.next(city);
  }

  protected pick({ id, name, provinceId }: CitySuggestion) {
    this.chosen.emit({ city: name, cityId: id, provinceId });
    this.close();
  }

  protected close() {
    this.isWanted = false;
    this.show([]);
  }

  private show(cities: readonly CitySuggestion[]) {
    this.suggestions.set(cities);
    this.active.set(-1);
  }

  /** Only while there are suggestions; otherwise the keys do what they always do. */
  protected press(event: KeyboardEvent) {
    const count = this.suggestions().length;
    if (!count) return;
    const city = this.suggestions()[this.active()];
    if (event.key === 'ArrowDown') this.active.update(index => (index + 1) % count);
    else if (event.key === 'ArrowUp') this.active.update(index => (index <= 0 ? count : index) - 1);
    else if (event.key === 'Escape') this.close();
    else if (event.key === 'Enter' && city) this.pick(city);
    else return;
    event.preventDefault();
  }
}
