/*
 * Ties the call of a room to the page that shows it. The id from the address starts open(), which
 * loads the config and prepares the session. The call itself lives in injected services and so
 * outlasts the page; the signals here hold only what this view needs, such as the picked member.
 * Computed values narrow the session down to what the header, the grid and the host tools show.
 * Moderation goes from the picked member through the session, and its progress returns to the lazy
 * sheet as inputs.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  inputBinding,
  outputBinding,
  signal,
  untracked,
} from '@angular/core';
import { defer, firstValueFrom } from 'rxjs';
import { saving } from '#app/core/api/saving';
import { AppConfigService } from '#app/core/config/app-config-service';
import { NavigationHistory } from '#app/core/navigation/navigation-history';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { MicPermissionService } from '#app/features/voice/device/mic-permission-service';
import { ejectionMessage } from '#app/features/voice/ejection-message';
import { VoiceKeyService } from '#app/features/voice/keys/voice-key-service';
import { VoicePathMonitor } from '#app/features/voice/path/voice-path-monitor';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import { voiceErrorCopy } from '#app/features/voice/voice-error-copy';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { VoiceSession } from '#app/features/voice/voice-session';
import { ModalMark } from '#app/shared/modals/modal-mark';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { Announcements } from './announcements';
import { VoiceCallControls } from './controls/voice-call-controls';
import { VoicePttToggle } from './controls/voice-ptt-toggle';
import { FullStage } from './full-stage';
import { VoiceErrorPanel } from './gate/voice-error-panel';
import { VoiceMicPermissionGate } from './gate/voice-mic-permission-gate';
import { VoiceRoomHeader } from './header/voice-room-header';
import { VoiceHostTools } from './host/voice-host-tools';
import type { MemberModeration } from './host/voice-member-actions';
import { FirstNotice } from './notice/first-notice';
import { VoiceActiveSpeaker } from './people/voice-active-speaker';
import { VoiceParticipantGrid } from './people/voice-participant-grid';

const COMPACT_BELOW = 760; // px of height

/** The call of a room. It goes on when the user leaves this page, unless they end it here. */
@Component({
  selector: 'voice-room-page',
  imports: [
    FirstNotice,
    Icon,
    LazyPart,
    VoiceActiveSpeaker,
    VoiceCallControls,
    VoiceErrorPanel,
    VoiceHostTools,
    VoiceMicPermissionGate,
    VoiceParticipantGrid,
    VoicePttToggle,
    VoiceRoomHeader,
  ],
  templateUrl: './voice-room-page.html',
  styleUrl: './voice-room-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
  hostDirectives: [ModalMark], // it fills the screen
  host: { '(window:resize)': 'measure()' },
})
export class VoiceRoomPage {
  protected readonly session = inject(VoiceSession);
  protected readonly path = inject(VoicePathMonitor);
  private readonly keys = inject(VoiceKeyService);
  protected readonly microphone = inject(MicPermissionService);
  private readonly call = inject(VoiceCallState);
  private readonly config = inject(AppConfigService);
  private readonly history = inject(NavigationHistory);
  private readonly fullStage = inject(FullStage);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Of the room, from the address. */
  readonly id = input.required<string>();
  readonly title = input<string>();
  protected readonly roomTitle = computed(() => this.title() || 'ویس چت اتاق');
  protected readonly roomPath = computed(() => `/rooms/${this.id()}`);

  /**
   * A signal, because window.innerHeight can't tell a computed value that it changed; measure()
   * copies it on each resize.
   */
  private readonly viewportHeight = signal(window.innerHeight);
  /**
   * A height of 759 is compact, 760 is not.
   */
  protected readonly compact = computed(() => this.viewportHeight() < COMPACT_BELOW);
  /**
   * Set when the config has voice switched off; open() then ends before it prepares the session.
   */
  protected readonly platformOff = signal(false);
  protected readonly offCopy = voiceErrorCopy.VoiceUnavailable;

  /** A call of another room goes on. Joining this one ends it. */
  private readonly isElsewhere = computed(
    () => this.session.isUnderWay() && this.session.roomId() !== this.id(),
  );
  /**
   * While another room has the call, its phase must not show here. The gate takes its place, so
   * the user decides before that call is ended.
   */
  protected readonly phase = computed(() => (this.isElsewhere() ? 'permission' : this.session.phase()));
  /**
   * Without an active speaker the id is undefined, and nobody is filtered out.
   */
  protected readonly others = computed(() => {
    const shown = this.session.activeSpeaker()?.participantId;
    return this.session.roster().filter(({ participantId }) => participantId !== shown);
  });
  /**
   * Moderators don't manage themselves, so their own entry is missing here and in the unmuted
   * count built on it.
   */
  protected readonly manageable = computed(() => this.session.roster().filter(({ isSelf }) => !isSelf));
  protected readonly unmutedCount = computed(
    () => this.manageable().filter(({ isMuted }) => !isMuted).length,
  );
  /** Also while it is off, or nobody could switch it on again. */
  protected readonly pttOffered = computed(
    () => this.session.pttEnabled() || this.path.suggestsPtt() || !!this.session.join$()?.room.pttEnabled,
  );
  /**
   * False until there is a join, as the capabilities come with it.
   */
  protected readonly pttAvailable = computed(
    () => this.session.join$()?.protocol.capabilities.includes('ptt') ?? false,
  );
  /** Before a call there is none, and after it no encryption either. */
  protected readonly connection = computed(() =>
    ['live', 'ejected'].includes(this.phase()) ? this.path.connection() : null,
  );
  protected readonly encryption = computed(() => (this.phase() === 'live' ? this.keys.indicator() : 'off'));
  /**
   * The header hides a count of 0. With three in the roster this gives 3 while the call is live
   * and its tone is 'ok', and also while the path is migrating; otherwise it gives 0.
   */
  protected readonly participantCount = computed(() => {
    const isReconnecting = this.path.connection().tone !== 'ok' && this.path.state() !== 'migrating';
    return this.phase() !== 'live' || isReconnecting ? 0 : this.session.roster().length;
  });

  protected readonly selected = signal<VoiceRosterEntry | null>(null);
  protected readonly managing = signal(false);
  protected readonly pttExplained = signal(false);
  /**
   * One state serves all members in turn, which is why pick() has to reset it.
   */
  private readonly moderation = saving();
  protected readonly announcement = signal('');
  /**
   * The component is loaded by a dynamic import when it is needed. The binding takes the signal
   * and not its value, so an open list follows the roster.
   */
  protected readonly memberList = lazySheet(
    () => import('./host/voice-manage-members'),
    module => module.VoiceManageMembers,
    () => this.managing.set(false),
    inputBinding('members', this.manageable),
    outputBinding<VoiceRosterEntry>('pick', member => this.pick(member)),
  );
  /**
   * The sheet emits a request and sees its progress through busy and error, both bound to the
   * moderation state of the page.
   */
  protected readonly memberActions = lazySheet(
    () => import('./host/voice-member-actions'),
    module => module.VoiceMemberActions,
    () => this.selected.set(null),
    inputBinding('member', this.selected),
    inputBinding('busy', this.moderation.busy),
    inputBinding('error', this.moderation.error),
    outputBinding<MemberModeration>('moderate', request => this.moderate(request)),
  );

  constructor() {
    const destroy = inject(DestroyRef);
    // onBack returns a function that goes straight to onDestroy, so the handler ends with the
    // page.
    destroy.onDestroy(
      inject(NativeBridgeService).onBack(() => {
        // Going back leaves the call running. The handler has to answer at once, so it doesn't
        // wait for the promise.
        void this.minimize();
        return true;
      }),
    );
    afterNextRender(() => void this.fullStage.enter(this.element)); // before that the page isn't there
    this.call.pageAttached.set(true);
    destroy.onDestroy(() => {
      this.hold(false); // the button goes with the page, and nobody sees it let go
      void this.fullStage.leave(this.element);
      this.call.pageAttached.set(false);
    });

    // The page stays when only the room in the address changes.
    effect(() => {
      const id = this.id();
      // Only the id may start this effect. Without untracked, the signals that open() reads before
      // its first await, such as the title and isElsewhere, would run it again on each change.
      untracked(() => void this.open(id));
    });
    // Kept for the life of the page, since each roster is compared with the one before.
    const announcements = new Announcements();
    effect(() => {
      const news = announcements.next(this.session.roster(), this.session.muted());
      // Null means no news, and the last message stays.
      if (news) this.announcement.set(news);
    });
  }

  protected async minimize() {
    await this.fullStage.leave(this.element);
    await this.history.closeTo(this.roomPath());
  }

  /**
   * Clears the old error first, so that it doesn't stand over a new try. By the time audio is
   * resumed the join has succeeded, so a failure there is swallowed, while one of the join itself
   * reaches the caller.
   */
  protected async start(listenOnly = false) {
    this.session.clearError();
    await this.session.joinRoom(this.id(), listenOnly);
    await this.session.resumeAudio().catch(() => undefined);
  }

  protected async exit() {
    // From the gate over another room's call, this only closes the page; that call must go on.
    if (!this.isElsewhere()) void this.session.leave(); // out at once, whether the server hears it or not
    const isClosed = await this.history.closeTo(this.roomPath()).catch(() => false);
    // If the page couldn't be closed, the user is still here, so the session is made ready for
    // another call. A rejected navigation counts as not closed.
    if (!isClosed && !this.isElsewhere()) await this.session.prepare();
  }

  private moderate({ action, durationMinutes }: MemberModeration) {
    const member = this.selected();
    if (!member) return;
    // The call is made on subscription and not here. The member is read beforehand, so a later
    // pick can't send the action to somebody else.
    const request = defer(() => this.session.moderate(member.participantId, action, durationMinutes));
    this.moderation.run(request, {
      // Success closes the sheet. A failure leaves it open with a message, and the moderator can
      // try again.
      done: () => this.selected.set(null),
      failed: () => {
        this.moderation.fail('عملیات انجام نشد؛ دوباره تلاش کنید.');
        return true;
      },
    });
  }

  protected ejectionCopy(): string {
    return ejectionMessage(this.session.ejectionReason());
  }

  /** The button shows what came of it. */
  protected toggleMute() {
    this.session.toggleMute().catch(() => undefined);
  }

  protected hold(held: boolean) {
    // Also runs while the page is being destroyed, when nobody is left to handle a rejection.
    this.session.setPttHeld(held).catch(() => undefined);
  }

  /** Shows what can be done with this member. What was said about another one goes away. */
  protected pick(member: VoiceRosterEntry) {
    // A request still under way for the former member is cancelled too, as its done handler would
    // close the actions of the new one.
    this.moderation.cancel();
    this.moderation.clear();
    // The list makes way, so that the two sheets aren't open together.
    this.managing.set(false);
    this.selected.set(member);
  }

  protected measure() {
    this.viewportHeight.set(window.innerHeight);
  }

  private async open(id: string) {
    // The call state describes the call that goes on, so a mere look at another room must not
    // rename it.
    if (!this.isElsewhere()) this.call.describe(id, this.title());
    await firstValueFrom(this.config.load());
    // The address may have moved on while the config was loading. The effect has then started
    // open() for the new id, and this older run has to stop.
    if (id !== this.id()) return;
    this.platformOff.set(!this.config.voiceEnabled());
    if (this.platformOff()) return;
    await this.session.prepare();
  }
}
