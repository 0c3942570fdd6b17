import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  type OnInit,
  output,
  signal,
} from '@angular/core';
import type { RoomEditRequest, RoomOptions, RoomSummary } from '#contract/rooms';
import { DESCRIPTION_MAX, TITLE_MAX } from '#contract/rules/room';
import { randomId } from '#app/core/api/new-id';
import { saving } from '#app/core/api/saving';
import { AppConfigService } from '#app/core/config/app-config-service';
import { ColorButton } from '#app/shared/forms/color-button/color-button';
import { Field } from '#app/shared/forms/field/field';
import { FieldControl } from '#app/shared/forms/field-control';
import { Radio, RadioGroup } from '#app/shared/forms/radio-group';
import { Switch } from '#app/shared/forms/switch';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { faNumber } from '../room-display';
import { RoomsApi } from '../rooms-api';

/** Makes a room, or changes the one that it is given. */
@Component({
  selector: 'create-room-sheet',
  imports: [ColorButton, Field, FieldControl, Icon, Radio, RadioGroup, Sheet, Switch, UiButton],
  templateUrl: './create-room-sheet.html',
  styleUrl: './create-room-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CreateRoomSheet implements OnInit {
  private readonly api = inject(RoomsApi);
  readonly room = input<RoomSummary | null>(null);
  readonly closed = output();
  readonly saved = output();

  protected readonly titleMax = TITLE_MAX;
  protected readonly descriptionMax = DESCRIPTION_MAX;
  protected readonly capacities = [10, 20, 30, 50, 100, 200];
  protected readonly faNumber = faNumber;
  /** Voice is switched on for the whole service. */
  protected readonly platformVoice = inject(AppConfigService).voiceEnabled;

  protected readonly title = signal('');
  protected readonly description = signal('');
  protected readonly icon = signal<string | null>(null);
  protected readonly accent = signal<string | null>(null);
  protected readonly capacity = signal(50);
  protected readonly isPublic = signal(true);
  protected readonly voice = signal(false);
  /** Kept while voice is off, and back with it. */
  protected readonly ptt = signal(false);
  /** Null until they are there; a room can be made without them. */
  protected readonly options = signal<RoomOptions | null>(null);

  private before!: RoomEditRequest;
  protected readonly saving = saving();
  private readonly newId = randomId();
  /** Once it is, the page has to show it, also when later edits are given up. */
  private isStored = false;
  protected readonly canSave = computed(() => !this.saving.busy() && this.title().trim() !== '');

  ngOnInit() {
    const room = this.room();
    if (room) this.fill(room);
    this.before = this.request();
    this.api.getOptions().subscribe({ next: options => this.options.set(options), error: () => undefined });
  }

  protected save() {
    if (!this.canSave()) return;
    const room = this.room();
    const request = this.request();
    this.saving.run(
      room ? this.api.updateRoom(room.id, request, this.before) : this.api.createRoom(request, this.newId),
      {
        done: () => {
          this.isStored = true;
          const isEdited = JSON.stringify(this.request()) !== JSON.stringify(request);
          if (!isEdited) this.close(); // else there is more to be saved
        },
        fallback: 'ذخیره نشد.',
      },
    );
  }

  protected close() {
    (this.isStored ? this.saved : this.closed).emit();
  }

  private fill(room: RoomSummary) {
    this.title.set(room.displayTitle);
    this.description.set(room.displayDescription ?? '');
    this.icon.set(room.icon);
    this.accent.set(room.accentColor);
    this.capacity.set(room.capacity);
    this.isPublic.set(room.isPublic);
    this.voice.set(room.voiceEnabled);
    this.ptt.set(room.pttEnabled);
  }

  private request(): RoomEditRequest {
    const isPublic = this.isPublic();
    return {
      title: this.title().trim(),
      description: this.description().trim() || null,
      capacity: this.capacity(),
      isPublic,
      visibility: isPublic ? 'Public' : 'Private',
      icon: this.icon(),
      accentColor: this.accent(),
      voiceEnabled: this.voice(),
      pttEnabled: this.voice() && this.ptt(),
      e2eeEnabled: true,
    };
  }
}
