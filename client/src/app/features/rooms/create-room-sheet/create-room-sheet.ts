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
import type { RoomEditRequest, RoomOptions, RoomSummary } from '#contract/rooms';
import { DESCRIPTION_MAX, TITLE_MAX } from '#contract/rules/room';
import { AppConfigService } from '#app/core/config/app-config-service';
import { RecordDraft } from '#app/core/drafts/record-draft';
import { ColorButton } from '#app/shared/forms/color-button/color-button';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { Switch } from '#app/shared/forms/switch';
import { UnsavedOffer } from '#app/shared/forms/unsaved-offer/unsaved-offer';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { faNumber } from '../room-display';
import { RoomsApi } from '../rooms-api';

const newRoom = {
  title: '',
  description: '',
  icon: null as string | null,
  accent: null as string | null,
  capacity: 50,
  isPublic: true,
  voice: false,
  /** Kept while voice is off, and back with it. */
  ptt: false,
};
type RoomForm = typeof newRoom;

/** Makes a room, or changes the one that it is given. */
@Component({
  selector: 'create-room-sheet',
  imports: [ColorButton, Field, FieldControl, Icon, Radio, RadioGroup, Sheet, Switch, UiButton, UnsavedOffer],
  templateUrl: './create-room-sheet.html',
  styleUrl: './create-room-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CreateRoomSheet implements OnInit {
  private readonly api = inject(RoomsApi);
  private readonly injector = inject(Injector);
  readonly room = input<RoomSummary | null>(null);
  readonly closed = output();
  readonly saved = output();

  protected readonly titleMax = TITLE_MAX;
  protected readonly descriptionMax = DESCRIPTION_MAX;
  protected readonly capacities = [10, 20, 30, 50, 100, 200];
  protected readonly faNumber = faNumber;
  /** Voice is switched on for the whole service. */
  protected readonly platformVoice = inject(AppConfigService).voiceEnabled;

  /** Stays on the device: of a new room until that is made, of another one until the student closes the form. */
  protected draft!: RecordDraft<RoomForm, RoomSummary>;
  protected readonly form = computed(() => this.draft.value());
  /** Null until they are there; a room can be made without them. */
  protected readonly options = signal<RoomOptions | null>(null);

  private before?: RoomEditRequest;
  /** Once it is, the page has to show it, also when later edits are given up. */
  private isStored = false;
  protected readonly canSave = computed(() => !this.draft.saving.busy() && this.form().title.trim() !== '');

  ngOnInit() {
    const room = this.room();
    const record = room ? formOf(room) : newRoom;
    if (room) this.before = toRequest(record);
    this.draft = runInInjectionContext(this.injector, () => new RecordDraft('room', record, room));
    this.api.getOptions().subscribe({ next: options => this.options.set(options), error: () => undefined });
  }

  protected save() {
    if (!this.canSave()) return;
    this.draft.saveRecord(
      (form, stored, key) =>
        stored
          ? this.api.updateRoom(stored.id, toRequest(form), this.before)
          : this.api.createRoom(toRequest(form), key),
      {
        done: () => {
          this.isStored = true;
          if (!this.draft.isEdited()) this.close(); // else there is more to be saved
        },
        fallback: 'ذخیره نشد.',
      },
    );
  }

  protected close() {
    if (this.room() || this.isStored) this.draft.discard();
    (this.isStored ? this.saved : this.closed).emit();
  }
}

function formOf(room: RoomSummary): RoomForm {
  return {
    title: room.displayTitle,
    description: room.displayDescription ?? '',
    icon: room.icon,
    accent: room.accentColor,
    capacity: room.capacity,
    isPublic: room.isPublic,
    voice: room.voiceEnabled,
    ptt: room.pttEnabled,
  };
}

function toRequest(form: RoomForm): RoomEditRequest {
  const { capacity, isPublic, icon, accent, voice, ptt } = form;
  return {
    title: form.title.trim(),
    description: form.description.trim() || null,
    capacity,
    isPublic,
    visibility: isPublic ? 'Public' : 'Private',
    icon,
    accentColor: accent,
    voiceEnabled: voice,
    pttEnabled: voice && ptt,
    e2eeEnabled: true,
  };
}
