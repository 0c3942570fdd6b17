/*
 * Holds the chosen activity as a two-way bound model, so setting it in choose also tells the
 * parent. The host element gets its radio group behaviour from a host directive.
 */
import { ChangeDetectionStrategy, Component, inject, model } from '@angular/core';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { ACTIVITY_TYPES, type ActivityTypeId } from '#app/features/subjects/activity-types';
import { Glyph } from '#app/features/subjects/glyph';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';

/** What kind of study it was. */
@Component({
  selector: 'app-activity-type-picker',
  imports: [Glyph, Radio],
  templateUrl: './activity-type-picker.html',
  styleUrl: './activity-type-picker.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  hostDirectives: [RadioGroup],
  host: { 'aria-label': 'نوع فعالیت' },
})
export class ActivityTypePicker {
  private readonly phone = inject(NativeBridgeService);
  readonly value = model.required<ActivityTypeId>();
  protected readonly types = ACTIVITY_TYPES;

  protected choose(id: ActivityTypeId) {
    // A press on the chosen kind stops here; an equal value would not be emitted anyway, but the
    // phone would still tap.
    if (id === this.value()) return;
    this.value.set(id);
    void this.phone.tap();
  }
}
