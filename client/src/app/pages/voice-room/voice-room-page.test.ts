import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { AppConfigService } from '#app/core/config/app-config-service';
import { VoiceCallState } from '#app/features/voice/voice-call-state';
import { type VoicePhase, VoiceSession } from '#app/features/voice/voice-session';
import { VoicePttToggle } from './controls/voice-ptt-toggle';
import { VoiceRoomPage } from './voice-room-page';

it.each<VoicePhase>(['joining', 'live'])('offers a room its own call while another is %s', async phase => {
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
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: VoiceSession, useValue: session },
      { provide: AppConfigService, useValue: { load: () => of(null), voiceEnabled: () => true } },
    ],
  });
  const call = TestBed.inject(VoiceCallState);
  call.describe('physics', 'فیزیک');
  const fixture = TestBed.createComponent(VoiceRoomPage);
  fixture.componentRef.setInput('id', 'chemistry');
  await fixture.whenStable();
  expect((fixture.nativeElement as HTMLElement).textContent).toContain('برای صحبت، میکروفون لازم است');
  expect(call.roomId()).toBe('physics');
});

it('begins to talk once, however long the key is held', () => {
  const fixture = TestBed.createComponent(VoicePttToggle);
  fixture.componentRef.setInput('enabled', true);
  fixture.detectChanges();
  const told: boolean[] = [];
  fixture.componentInstance.hold.subscribe(held => told.push(held));
  const button = (fixture.nativeElement as HTMLElement).querySelector('.hold')!;
  for (const repeat of [false, true, true]) {
    const press = new KeyboardEvent('keydown', { key: ' ', repeat, cancelable: true });
    button.dispatchEvent(press);
    expect(press.defaultPrevented).toBe(true); // the page doesn't scroll
  }
  expect(told).toEqual([true]);
});
