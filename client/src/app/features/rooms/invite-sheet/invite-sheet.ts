/*
 * Cleans what is typed into a single `code` signal and sends that to the API to join a room. For
 * sharing, it shows the code passed in until a newly generated one takes its place. Joining and
 * generating run through one `saving`, so they share its busy state, and a failed copy is reported
 * there too.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { saving } from '#app/core/api/saving';
import { copyText } from '#app/core/copy-text';
import { environment } from '#app/core/environment';
import { temporary } from '#app/core/temporary';
import { foldPersianText } from '#app/shared/persian/search-text';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { RoomsApi } from '../rooms-api';

const SHORTEST_CODE = 4;
const COPIED_MS = 2000;

/**
 * Whitespace goes everywhere, not only at the ends: "ab 1c" becomes "AB1C".
 */
const cleanCode = (typed: string) => foldPersianText(typed).replace(/\s/g, '').toUpperCase();

/** The invite code of a room: typed in to join it (`redeem`), or shown to be passed on (`share`). */
@Component({
  selector: 'invite-sheet',
  imports: [Icon, Sheet, UiButton],
  templateUrl: './invite-sheet.html',
  styleUrl: './invite-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class InviteSheet {
  private readonly api = inject(RoomsApi);

  readonly mode = input<'redeem' | 'share'>('redeem');
  /** The room whose code is shared. */
  readonly roomId = input<string | null>(null);
  readonly existingCode = input<string | null>(null);
  /** A code to begin with, as from a link. */
  readonly initialCode = input<string | null>(null);
  readonly closed = output();
  readonly joined = output();

  /**
   * Typing overwrites this, but a later change of `initialCode` replaces what was typed.
   */
  protected readonly code = linkedSignal(() => this.initialCode() ?? '');
  private readonly generated = signal<string | null>(null);
  protected readonly shared = computed(() => this.generated() ?? this.existingCode());
  protected readonly saving = saving();
  protected readonly canRedeem = computed(() => !this.saving.busy() && this.code().length >= SHORTEST_CODE);
  protected readonly copied = temporary(false, COPIED_MS);
  protected readonly announcement = signal('');

  /** The field shows the code as it is sent, and keeps the caret where it was. */
  protected type(field: HTMLInputElement) {
    const { value, selectionStart } = field;
    const code = cleanCode(value);
    if (code !== value) {
      // Cleaning only the text before the caret tells how far it moves: in "ab c" with the caret
      // at 3, "ab " shrinks to "AB", so it lands at 2. It is set after the value, because
      // assigning a value can move the caret to the end.
      const caret = cleanCode(value.slice(0, selectionStart ?? value.length)).length;
      field.value = code;
      field.setSelectionRange(caret, caret);
    }
    this.code.set(code);
    this.saving.clear();
  }

  protected redeem() {
    // Checked here as well, so that a call during a running request, or with fewer than four
    // characters, sends nothing.
    if (!this.canRedeem()) return;
    this.saving.run(this.api.joinViaCode(this.code()), {
      done: () => this.joined.emit(),
      fallback: 'این کد معتبر نیست.',
    });
  }

  protected generate() {
    const roomId = this.roomId();
    if (!roomId) return;
    this.saving.run(this.api.generateInviteLink(roomId), {
      done: ({ code }) => {
        // From now on `shared` prefers this code to `existingCode`.
        this.generated.set(code);
        this.announcement.set('کد دعوت ساخته شد');
      },
      fallback: 'ساخت کد ناموفق بود.',
    });
  }

  protected copyLink(code: string) {
    // Encoding keeps the code within one path segment, even if it holds a slash.
    return this.copy(`${environment.webUrl}/r/${encodeURIComponent(code)}`);
  }

  protected async copy(text: string) {
    // On failure neither the copied mark nor the announcement is touched.
    if (!(await copyText(text))) return this.saving.fail('کپی نشد. کد را دستی بنویسید.');
    this.copied.show(true);
    this.announcement.set('در حافظه کپی شد');
  }
}
