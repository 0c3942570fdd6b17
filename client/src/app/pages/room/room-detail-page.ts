/*
 * Ties the parts of the page together for the room named in the address. The constructor binds the
 * detail state and opens the live connection; the details then reach the template, the sheets and
 * the dialogs through signals. Membership decides whether the chat is bound and what the main
 * action does: ask to join, return to the session, ask to switch, or start. Joining, leaving,
 * removing and editing end in a reload of the details, an update of the room's row in the shared
 * list, or both. The detail, chat and connection states are provided here and so end with the
 * page.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  inputBinding,
  outputBinding,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import type { MessagePreset } from '#contract/room-chat';
import type { RoomMember, RoomModerationRequest, RoomSummary } from '#contract/rooms';
import { errorMessage, isNetworkError } from '#app/core/api/error-message';
import { saving } from '#app/core/api/saving';
import { AppConfigService } from '#app/core/config/app-config-service';
import { NotificationCenterService } from '#app/core/notifications/notification-center-service';
import { NativeBridgeService } from '#app/core/phone/native-bridge-service';
import { AuthSessionService } from '#app/core/session/auth-session-service';
import { QuickMessagesState } from '#app/features/rooms/detail/quick-messages-state';
import { RoomDetailState } from '#app/features/rooms/detail/room-detail-state';
import { stripRoomEmoji } from '#app/features/rooms/room-emoji';
import { RoomListState } from '#app/features/rooms/room-list-state';
import { RoomsApi } from '#app/features/rooms/rooms-api';
import { ActiveRoomSession, asShown } from '#app/features/rooms/session/active-room-session';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import { UiButton } from '#app/shared/widgets/button/button';
import { ConfirmDialog } from '#app/shared/widgets/confirm-dialog/confirm-dialog';
import { Icon } from '#app/shared/widgets/icon/icon';
import { LazyPart, lazyPart, lazySheet } from '#app/shared/widgets/lazy-part/lazy-part';
import { PageHeader } from '#app/shared/widgets/page-header/page-header';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { QuickMessages } from './chat/quick-messages';
import { RoomDetailHeader } from './header/room-detail-header';
import { RoomIllustration } from './illustration/room-illustration';
import { LiveRoom } from './live-room';
import { ParticipantList } from './members/participant-list';
import { RoomVoiceSection } from './voice/room-voice-section';

/**
 * One to 64 ASCII letters, digits, underscores or hyphens. The pattern is anchored at both ends,
 * so `a/b` fails as a whole.
 */
const ROOM_ID = /^[\w-]{1,64}$/;
const TRY_AGAIN = 'اینترنت را بررسی کنید و دوباره بزنید.';
const OFFLINE = 'اینترنت وصل نیست. اتصال را بررسی کنید و دوباره بزنید.';

/** One study room: what it is, who is there, its chat and its call, and the way in and out. */
@Component({
  selector: 'app-room-detail',
  imports: [
    ConfirmDialog,
    Icon,
    LazyPart,
    PageHeader,
    ParticipantList,
    QuickMessages,
    RoomDetailHeader,
    RoomIllustration,
    RoomVoiceSection,
    RouterLink,
    Spinner,
    UiButton,
  ],
  providers: [LiveRoom, QuickMessagesState, RoomDetailState],
  templateUrl: './room-detail-page.html',
  styleUrl: './room-detail-page.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class RoomDetailPage {
  protected readonly state = inject(RoomDetailState);
  protected readonly roomSession = inject(ActiveRoomSession);
  private readonly messages = inject(QuickMessagesState);
  private readonly api = inject(RoomsApi);
  private readonly list = inject(RoomListState);
  private readonly call = inject(VoiceCallState);
  private readonly notifications = inject(NotificationCenterService);
  private readonly phone = inject(NativeBridgeService);
  private readonly router = inject(Router);
  private readonly destroy = inject(DestroyRef);
  private readonly user = inject(AuthSessionService).user;

  /** Empty when the address holds none. */
  protected readonly roomId = readRoomId();
  protected readonly sheet = signal<'invite' | 'edit' | null>(null);
  /** The student is joining. What comes of it, and of leaving, is told also after the page was left, unlike by `saving`. */
  protected readonly entering = signal(false);
  protected readonly voiceEntering = signal(false);
  protected readonly joinAsk = signal<RoomSummary | null>(null);
  protected readonly switchAsk = signal(false);
  protected readonly leaveAsk = signal(false);
  protected readonly leaving = signal(false);
  protected readonly announcement = signal('');
  protected readonly reporting = signal<RoomMember | null>(null);
  protected readonly removing = signal<RoomMember | null>(null);
  protected readonly removal = saving();
  /**
   * The dynamic imports keep the code of these sheets out of the page's own bundle. Their inputs
   * are functions over signals, so an open sheet follows later changes of the details.
   */
  protected readonly sheets = {
    invite: lazySheet(
      () => import('#app/features/rooms/invite-sheet/invite-sheet'),
      module => module.InviteSheet,
      () => this.onInvited(),
      inputBinding('mode', () => 'share'),
      inputBinding('roomId', () => this.roomId),
      inputBinding('existingCode', () => this.state.detail()?.inviteCode),
    ),
    edit: lazySheet(
      () => import('#app/features/rooms/create-room-sheet/create-room-sheet'),
      module => module.CreateRoomSheet,
      () => this.sheet.set(null),
      inputBinding('room', () => this.state.detail()?.room),
      outputBinding('saved', () => this.onEdited()),
    ),
  };
  protected readonly reportSheet = lazySheet(
    () => import('./report/report-sheet'),
    module => module.ReportSheet,
    () => this.reporting.set(null),
    inputBinding('roomId', () => this.roomId),
    inputBinding('memberId', () => this.reporting()?.userId),
    inputBinding('memberName', () => this.reporting()?.fullName),
  );
  protected readonly removalDialog = {
    ...lazyPart(
      () => import('#app/features/rooms/removal-dialog/removal-dialog'),
      module => module.RemovalDialog,
      inputBinding('scope', () => 'room'),
      inputBinding('name', () => this.removing()?.fullName),
      inputBinding('busy', this.removal.busy),
      inputBinding('error', this.removal.error),
      outputBinding('cancel', () => this.removing.set(null)),
      outputBinding<RoomModerationRequest>('confirm', action => this.confirmRemoval(action)),
    ),
    // Closing does the same as the dialog's cancel: with `removing` back at null, no member is up
    // for removal.
    close: () => this.removing.set(null),
  };
  private readonly headerVisible = signal(true);

  protected readonly live = inject(LiveRoom).live;
  protected readonly platformVoice = inject(AppConfigService).voiceEnabled;
  protected readonly meId = computed(() => this.user()?.id ?? '');
  /**
   * Only the loaded details count here, not the row from the list, which `headRoom` may already be
   * showing.
   */
  protected readonly ready = computed(() => this.state.room() !== null);
  /** The list may have been made just before the student came in. */
  protected readonly members = computed(() =>
    this.state
      .members()
      .map(member => (member.userId === this.meId() && this.live() ? { ...member, isOnline: true } : member)),
  );
  /** The count may be that old too. */
  protected readonly onlineCount = computed(() =>
    Math.max(this.state.onlineCount(), this.members().filter(({ isOnline }) => isOnline).length),
  );
  /** What the list of rooms knows of this one. */
  private readonly known = computed(() => this.list.items().find(({ id }) => id === this.roomId) ?? null);
  /**
   * The row from the list fills in until the details arrive. Without that row, as when the list
   * isn't loaded, the result is null.
   */
  protected readonly headRoom = computed(() => this.state.room() ?? this.known());
  protected readonly placeholderRows = computed(() => this.known()?.memberCount ?? 5);
  protected readonly inSession = computed(() => this.roomSession.room()?.id === this.roomId);
  protected readonly showJoinBar = computed(
    () => this.ready() && !this.state.isMember() && !this.headerVisible(),
  );
  protected readonly otherRoomTitle = computed(() => stripRoomEmoji(this.roomSession.room()?.title ?? ''));
  private readonly head = viewChild<string, ElementRef<HTMLElement>>('head', { read: ElementRef });

  constructor() {
    // An address without a usable id ends here, before anything is bound to an empty one. The
    // effects below are then not set up either.
    if (!this.roomId) {
      void this.router.navigate(['/rooms']);
      return;
    }
    this.state.bind(this.roomId);
    inject(LiveRoom).open(this.roomId);
    void this.roomSession.settleLeftover();

    effect(() => {
      const message = this.state.ejected();
      // Who leaves is told so by the server as well.
      if (message === null || this.leaving()) return;
      this.announcement.set(message);
      // Untracked because it reads signals of the list. Otherwise a change of the list would run
      // this effect again, and with it the navigation.
      untracked(() => this.dropListRow());
      void this.router.navigate(['/rooms'], { state: { roomsNotice: message } });
    });
    effect(() => {
      const isMember = this.state.isMember();
      // Only membership should bind or unbind the chat, so signals read inside these calls are
      // kept out of the dependencies.
      untracked(() => (isMember ? this.messages.bind(this.roomId) : this.messages.unbind()));
    });
    effect(onCleanup => {
      const head = this.head()?.nativeElement;
      // The head may not be rendered yet, and some environments have no observer. `headerVisible`
      // then keeps its value, true at first, and the join bar stays hidden.
      if (!head || typeof IntersectionObserver === 'undefined') return;
      // Several entries can arrive at once; the last one is the newest.
      const observer = new IntersectionObserver(entries =>
        this.headerVisible.set(entries.at(-1)!.isIntersecting),
      );
      observer.observe(head);
      onCleanup(() => observer.disconnect());
    });
  }

  protected onPrimary() {
    const room = this.state.room();
    if (!room || this.entering()) return;
    void this.phone.tap();
    // Membership comes first, as the other branches are for members. `inSession` has to be asked
    // before `isActive`, or a student could be asked to switch to the room they are already in.
    if (!this.state.isMember()) this.joinAsk.set(room);
    else if (this.inSession()) this.roomSession.restore();
    else if (this.roomSession.isActive()) this.switchAsk.set(true);
    else this.enter();
  }

  protected join(roomId: string) {
    if (this.entering()) return;
    this.entering.set(true);
    // The subscription isn't tied to the life of the page, so the answer is still handled after
    // the student has moved on.
    this.api.joinRoom(roomId).subscribe({
      next: () => {
        this.joinAsk.set(null);
        this.state.load();
        this.patchListRow(true);
        this.entering.set(false);
        this.say('عضو اتاق شدی', 'حالا می‌توانی مطالعه را شروع کنی.');
      },
      error: (failure: unknown) => {
        this.joinAsk.set(null);
        this.fail('عضویت انجام نشد', errorText(failure));
      },
    });
  }

  /** Starts to study here. */
  protected enter() {
    const room = this.state.room();
    if (!room) return;
    // The later keys win over those of `asShown`, so the session starts with the count and the
    // membership that this page knows.
    this.roomSession.enter({
      ...asShown(room),
      onlineCount: this.state.onlineCount(),
      isMine: this.state.isMember(),
    });
    this.announcement.set('جلسه مطالعه شروع شد');
  }

  protected switchRoom() {
    this.switchAsk.set(false);
    // The old session has to end first; the other way round, `exit` would hit the one just
    // started.
    this.roomSession.exit();
    this.enter();
  }

  /** Ends the membership. */
  protected leave() {
    if (!this.ready() || this.leaving()) return;
    // Set before the request, this also mutes the `ejected` effect, so the server's own notice
    // doesn't announce the departure and navigate as well. Only a failure lowers it again.
    this.leaving.set(true);
    if (this.inSession()) this.roomSession.exit();
    // Hangs up only a call that belongs to this room; one held elsewhere goes on.
    if (this.call.live() && this.call.roomId() === this.roomId) void this.call.leave('left-room');
    this.api.leaveRoom(this.roomId).subscribe({
      next: () => {
        this.dropListRow();
        // The list is updated either way, but a student who has already left the page isn't pulled
        // away from where they are now.
        if (!this.destroy.destroyed) void this.router.navigate(['/rooms']);
      },
      error: (failure: unknown) => {
        this.leaving.set(false);
        this.leaveAsk.set(false);
        this.fail('خروج از اتاق انجام نشد', errorText(failure));
      },
    });
  }

  protected onRemove(member: RoomMember) {
    // Clears what an earlier removal left behind, so its error doesn't show up for the next
    // member.
    this.removal.clear();
    this.removing.set(member);
  }

  private confirmRemoval(action: RoomModerationRequest) {
    // Kept in a constant because `removing` is already null when the message below names the
    // member.
    const member = this.removing()!;
    this.removal.run(this.api.moderateMember(this.roomId, member.userId, action), {
      done: () => {
        this.removing.set(null);
        this.say('عضو از اتاق خارج شد', `${member.fullName} دیگر در اتاق نیست.`);
        this.state.load();
      },
      fallback: 'عملیات انجام نشد.',
    });
  }

  /** A code may have been made, which the next sheet shows. Making another one would end it. */
  protected onInvited() {
    this.sheet.set(null);
    this.state.load();
  }

  protected onEdited() {
    this.sheet.set(null);
    this.state.load();
    this.say('تغییرات ذخیره شد');
  }

  protected onPick(preset: MessagePreset) {
    this.messages.send(preset, this.meId());
  }

  protected onRetry(localId: string) {
    this.messages.retry(localId, this.meId());
  }

  protected async onVoiceEnter() {
    if (!this.ready() || this.voiceEntering()) return;
    void this.phone.tap();
    this.voiceEntering.set(true);
    try {
      await this.router.navigate(['/rooms', this.roomId, 'voice']);
      // `navigate` can also resolve to false, for instance when a guard refuses. The flag is then
      // lowered without a message; only a rejection is reported.
      this.voiceEntering.set(false);
    } catch {
      this.voiceEntering.set(false);
      this.fail('ورود به ویس چت انجام نشد', TRY_AGAIN);
    }
  }

  private patchListRow(isMine: boolean) {
    const known = this.known();
    // A row that already agrees is left alone, so the count can't move twice for one change: from
    // 12, joining gives 13, and a second call stops here. A room that the list doesn't hold is
    // skipped as well.
    if (!known || known.isMine === isMine) return;
    const memberCount = Math.max(0, known.memberCount + (isMine ? 1 : -1));
    this.list.patchRoom(this.roomId, { isMine, memberCount });
  }

  /** Whether the list still has a room that the student is no longer in depends on the room and on the filters. */
  private dropListRow() {
    // The patch corrects the row at once, while the restart settles whether it stays in the list.
    // A list that isn't loaded needs no restart.
    this.patchListRow(false);
    if (this.list.loaded()) this.list.restart();
  }

  private say(title: string, body = '', tone: 'success' | 'error' = 'success') {
    // The announcement joins title and body into one text, while the toast takes them apart.
    // Without a body, no stray period follows the title.
    this.announcement.set(body ? `${title}. ${body}` : title);
    this.notifications.toast(title, body, tone);
  }

  private fail(title: string, body: string) {
    // `join` counts on this after a failure, as its error branch doesn't lower `entering` itself.
    this.entering.set(false);
    this.say(title, body, 'error');
  }
}

/**
 * Has to be called where `inject` works, such as a field initializer. A missing id and one that
 * fails the pattern both give an empty string, which makes the constructor go back to the list of
 * rooms. The snapshot is read once, so the id doesn't follow a later change of the address.
 */
function readRoomId(): string {
  const id = inject(ActivatedRoute).snapshot.paramMap.get('id') ?? '';
  return ROOM_ID.test(id) ? id : '';
}

/**
 * A lost connection gets its own advice. For other failures `errorMessage` finds the words, with a
 * general request to try again passed along.
 */
const errorText = (failure: unknown) =>
  isNetworkError(failure) ? OFFLINE : errorMessage(failure, TRY_AGAIN);
