/*
 * Tests the page of a call, its push-to-talk toggle and its announcements. openPage sets up the
 * page of the room chemistry while a faked session is in a call of the room physics, and the first
 * two tests look at what gets rendered. The other two need no session: one sends key events to the
 * toggle, and one feeds rosters to Announcements by hand.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { AppConfigService } from '#app/core/config/app-config-service';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';
import { type VoicePhase, VoiceSession } from '#app/features/voice/voice-session';
import { Announcements } from './announcements';
import { VoicePttToggle } from './controls/voice-ptt-toggle';
import { VoiceRoomPage } from './voice-room-page';

/**
 * Fakes only a part of VoiceSession; moderate stays undefined unless a test passes one. Nothing
 * here waits for rendering, so each test has to do that.
 */
function openPage(phase: VoicePhase, moderate?: () => Promise<void>) {
  const session = {
    phase: signal(phase),
    isUnderWay: signal(true),
    roomId: signal('physics'),
    roster: signal([]),
    activeSpeaker: signal(null),
    muted: signal(false),
    join$: signal(null),
    setPttHeld: async () => {},
    prepare: async () => {},
    moderate,
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: VoiceSession, useValue: session },
      { provide: AppConfigService, useValue: { load: () => of(null), voiceEnabled: () => true } },
    ],
  });
  // Describes the call that is under way before the page exists, so that a page which overwrites
  // it is found out.
  TestBed.inject(VoiceCallState).describe('physics', 'فیزیک');
  const fixture = TestBed.createComponent(VoiceRoomPage);
  fixture.componentRef.setInput('id', 'chemistry');
  return fixture;
}

it.each<VoicePhase>(['joining', 'live'])('offers a room its own call while another is %s', async phase => {
  const fixture = openPage(phase);
  await fixture.whenStable();
  // The rooms differ, so the page passes over the phase of the session and shows the question
  // about the microphone.
  expect((fixture.nativeElement as HTMLElement).textContent).toContain('برای صحبت، میکروفون لازم است');
  expect(TestBed.inject(VoiceCallState).roomId()).toBe('physics');
});

it('a failure with one member is not told of the next', async () => {
  const fixture = openPage('live', () => Promise.reject(new Error()));
  const member = (name: string) => ({ participantId: name, displayName: name }) as VoiceRosterEntry;
  const page = fixture.nativeElement as HTMLElement;
  const shown = (part: string) => page.querySelector<HTMLElement>(`voice-member-actions ${part}`);
  // Brackets reach a protected method that the compiler would refuse after a dot.
  fixture.componentInstance['pick'](member('سارا'));
  // The sheet comes through a dynamic import, so the check is tried again until it is there.
  await vi.waitFor(() => expect(shown('h2')?.textContent).toBe('سارا'));
  shown('.action')!.click();
  await vi.waitFor(() => expect(shown('[role=alert]')).not.toBeNull());
  // The error lives in the page and not in the sheet, so it is this second pick that has to clear
  // it.
  fixture.componentInstance['pick'](member('رضا'));
  await vi.waitFor(() => expect(shown('h2')?.textContent).toBe('رضا'));
  expect(shown('[role=alert]')).toBeNull();
});

it('begins to talk once, however long the key is held', () => {
  const fixture = TestBed.createComponent(VoicePttToggle);
  fixture.componentRef.setInput('enabled', true);
  fixture.detectChanges();
  const told: boolean[] = [];
  fixture.componentInstance.hold.subscribe(held => told.push(held));
  const button = (fixture.nativeElement as HTMLElement).querySelector('.hold')!;
  // One real press, and then two repeats as a browser sends them while the key stays down.
  for (const repeat of [false, true, true]) {
    // Unless the event is cancelable, defaultPrevented stays false whatever the handler does.
    const press = new KeyboardEvent('keydown', { key: ' ', repeat, cancelable: true });
    button.dispatchEvent(press);
    expect(press.defaultPrevented).toBe(true); // the page doesn't scroll
  }
  expect(told).toEqual([true]);
});

it('says who comes and goes, and not that everybody left when the user did', () => {
  const announcements = new Announcements();
  const roster = (...names: string[]) =>
    names.map(name => ({ participantId: name, displayName: name }) as VoiceRosterEntry);
  // One instance gets five rosters in a row, because each answer depends on the roster before. The
  // first has nothing to be compared with. The empty one means that the user left, and the one
  // after it counts as a new start, so all three give null.
  const news = [['سارا'], ['سارا', 'امید'], ['سارا'], [], ['سارا', 'رضا']].map(names =>
    announcements.next(roster(...names), true),
  );
  expect(news).toEqual([null, 'امید به گفتگو آمد', 'امید رفت', null, null]);
});
