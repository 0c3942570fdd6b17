/*
 * Gives each question about study rooms a typed method that names its endpoint and hands over path
 * values, query and body. The calls go through one function made by serverApi, and some of them
 * pass through askAgain() on top. Lists that come in pages take a cursor or a sequence number,
 * where null asks for the first page. The class keeps no state of its own between calls, so
 * callers hold the cursors and filters themselves.
 */
import { inject, Injectable } from '@angular/core';
import { type Observable, tap } from 'rxjs';
import type { PresetCatalogue, RoomMessage, RoomMessagePage } from '#contract/room-chat';
import type {
  DailyRoomStatus,
  ReportCategory,
  RoomCursorPage,
  RoomDetail,
  RoomEditRequest,
  RoomEndpoints,
  RoomInvitation,
  RoomInviteCode,
  RoomListQuery,
  RoomMemberPage,
  RoomModerationRequest,
  RoomOptions,
  RoomSummary,
  RoomReportRequest,
} from '#contract/rooms';
import { AnalyticsEvent } from '#app/core/tracking/analytics-event';
import { AnalyticsService } from '#app/core/tracking/analytics-service';
import { askAgain } from '#app/core/api/ask-again';
import { serverApi } from '#app/core/api/server-api';
import type { RoomFilter } from './room-filter';

/**
 * RoomListState tells the student that a search of one letter is ignored, so this number and its
 * searchIgnored must change together.
 */
const SHORTEST_SEARCH = 2;

/** All that is asked about study rooms. Every failure comes as an error. */
@Injectable({ providedIn: 'root' })
export class RoomsApi {
  private readonly ask = serverApi<RoomEndpoints>();
  private readonly analytics = inject(AnalyticsService);

  /** The most crowded ones. */
  getRooms(): Observable<RoomSummary[]> {
    return this.ask('GET /rooms');
  }

  /**
   * The cursor belongs to the filter it was given for. RoomListState begins again without one when
   * the server answers that the cursor is invalid or does not match the sort.
   */
  listRooms(filter: RoomFilter, cursor: string | null, limit: number): Observable<RoomCursorPage> {
    return this.ask('GET /rooms/v2', { query: queryOf(filter, cursor, limit) });
  }

  getRoom(id: string): Observable<RoomDetail> {
    return this.ask('GET /rooms/:id', { path: { id } });
  }

  getMembers(id: string, cursor: string | null = null, limit = 25): Observable<RoomMemberPage> {
    // A null cursor spreads to nothing, so the first page is asked with limit alone.
    // ActiveRoomSession passes each nextCursor back in here to gather everybody.
    return this.ask('GET /rooms/:id/members', { path: { id }, query: { limit, ...(cursor && { cursor }) } });
  }

  getOptions(): Observable<RoomOptions> {
    return this.ask('GET /rooms/options');
  }

  createRoom(body: RoomEditRequest, newId?: string) {
    return this.ask('POST /rooms', { body, newId });
  }

  updateRoom(id: string, body: RoomEditRequest, before?: RoomEditRequest) {
    return this.ask('PUT /rooms/:id', { path: { id }, body, before });
  }

  joinRoom(id: string): Observable<unknown> {
    return this.ask('POST /rooms/:id/join', { path: { id }, body: {} }).pipe(askAgain());
  }

  leaveRoom(id: string): Observable<unknown> {
    return this.ask('DELETE /rooms/:id/leave', { path: { id } }).pipe(askAgain());
  }

  generateInviteLink(id: string): Observable<RoomInviteCode> {
    return this.ask('POST /rooms/:id/invite-link', { path: { id }, body: {} });
  }

  joinViaCode(code: string): Observable<unknown> {
    return this.ask('POST /rooms/join-link/:code', { path: { code }, body: {} }).pipe(askAgain());
  }

  getMyInvitations(): Observable<RoomInvitation[]> {
    return this.ask('GET /rooms/invitations');
  }

  getDailyRoomStatus(): Observable<DailyRoomStatus> {
    return this.ask('GET /rooms/daily/status');
  }

  joinDailyRoom(): Observable<unknown> {
    // tap stands after askAgain(), so the event is tracked for an answer that comes through in the
    // end, and not for a failure.
    return this.ask('POST /rooms/daily/join', { body: {} }).pipe(
      askAgain(),
      tap(() => this.analytics.track(AnalyticsEvent.DailyRoomJoined)),
    );
  }

  /**
   * ActiveRoomSession calls this whenever a session ends, whichever room it was, and ignores a
   * failure.
   */
  leaveDailyRoom(): Observable<unknown> {
    return this.ask('POST /rooms/daily/leave', { body: {} });
  }

  getPresets(id: string): Observable<PresetCatalogue> {
    return this.ask('GET /rooms/:id/messages/presets', { path: { id } });
  }

  sendPreset(id: string, presetId: string): Observable<RoomMessage> {
    return this.ask('POST /rooms/:id/messages', { path: { id }, body: { presetId } }).pipe(askAgain());
  }

  getHistory(id: string, beforeSequence: number | null = null, pageSize = 20): Observable<RoomMessagePage> {
    // Compared with null and not by truth, so that sequence 0 is still sent: getHistory(id, 0)
    // asks with pageSize 20 and beforeSequence 0.
    const query = { pageSize, ...(beforeSequence !== null && { beforeSequence }) };
    return this.ask('GET /rooms/:id/messages', { path: { id }, query });
  }

  getReportCategories(): Observable<{ categories: ReportCategory[] }> {
    return this.ask('GET /rooms/report-categories');
  }

  submitReport(id: string, body: RoomReportRequest): Observable<unknown> {
    return this.ask('POST /rooms/:id/reports', { path: { id }, body });
  }

  moderateMember(id: string, userId: string, body: RoomModerationRequest): Observable<unknown> {
    return this.ask('POST /rooms/:id/members/:userId/moderate', { path: { id, userId }, body }).pipe(
      askAgain(),
    );
  }
}

/** A switch that is off is left out, and so is a search of one letter. */
function queryOf(filter: RoomFilter, cursor: string | null, limit: number): RoomListQuery {
  // Spreading false adds no key, which is how unset parts stay out. The default filter with limit
  // 20 gives sort, limit and an empty tags list, and the address ends as sort=popular&limit=20.
  // Length is measured after trimming, so ' a ' counts as one letter and is not sent. A category
  // is left out for null alone, while tags is handed over even when empty.
  const q = filter.q.trim();
  return {
    sort: filter.sort,
    limit,
    ...(q.length >= SHORTEST_SEARCH && { q }),
    ...(cursor && { cursor }),
    ...(filter.hasCapacity && { hasCapacity: true }),
    ...(filter.voiceEnabled && { voiceEnabled: true }),
    ...(filter.mine && { mine: true }),
    ...(filter.category !== null && { category: filter.category }),
    tags: filter.tags,
  };
}
