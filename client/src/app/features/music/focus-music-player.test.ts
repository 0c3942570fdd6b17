/*
 * Drives a real FocusMusicPlayer with a silent audio element and a fixed list of tracks. A test
 * sets how the element answers, calls the player, sends the element's events by hand, and then
 * reads the player's signals and localStorage. `audio` is shared by the whole module and belongs
 * to the player that createPlayer() built last. Storage is cleared before each test because the
 * player reads it while it is being built.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { FOCUS_AUDIO } from './focus-audio';
import { FocusMusicPlayer } from './focus-music-player';
import { FocusTrackApi } from './focus-track-api';

/** Plays nothing, and reports what a test lets happen. */
class SilentAudio extends EventTarget {
  src = '';
  preload = '';
  volume = 1;
  currentTime = 0;
  duration = NaN;
  paused = true;
  ended = false;
  error: unknown = null;
  refusal: string | null = null;
  load = vi.fn();
  removeAttribute = () => (this.src = '');

  play() {
    this.paused = false;
    // The name of the DOMException is what the player judges a refusal by. `paused` is already
    // false by then, even when the request is refused.
    return this.refusal ? Promise.reject(new DOMException('', this.refusal)) : Promise.resolve();
  }

  pause() {
    this.paused = true;
  }

  happens(event: string, state: Partial<SilentAudio> = {}) {
    // Object.assign returns the element, which is truthy, so the expression yields the event's
    // name. The state is thus in place before the listeners run.
    this.dispatchEvent(new Event(Object.assign(this, state) && event));
  }
}

const track = (id: string) => ({ id, title: `آهنگ ${id}`, streamUrl: `/music/${id}.flac` });
let audio: SilentAudio;

beforeEach(() => localStorage.clear());

function createPlayer(...data: unknown[]) {
  audio = new SilentAudio();
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      FocusMusicPlayer,
      { provide: FOCUS_AUDIO, useValue: () => audio },
      { provide: FocusTrackApi, useValue: { getActiveTracks: () => of(data) } },
    ],
  });
  const player = TestBed.inject(FocusMusicPlayer);
  // Runs the effects that are pending, so that a test meets a player that has settled.
  TestBed.tick();
  return player;
}

/**
 * A timer fires after the waiting promise callbacks, so the player has handled a refused play() by
 * the time this resolves.
 */
const settle = () => new Promise(done => setTimeout(done));

test('skips one dead track for each press, then says that it failed', async () => {
  const player = createPlayer(track('a'), track('b'), track('c'));
  // The press on 'a' fails, which moves the player to 'b' and tries that once. The second failure
  // in a row ends there with `failed` set. The next press counts from zero again, so it goes from
  // 'b' to 'c' in the same way.
  for (const next of ['b', 'c']) {
    audio.refusal = 'NotSupportedError';
    player.toggle();
    audio.happens('error'); // reports the same failure as the refused request
    await settle();
    expect([player.current()?.id, player.playing(), player.failed()]).toEqual([next, false, true]);
  }
  audio.refusal = null;
  player.toggle();
  audio.happens('playing');
  expect([player.playing(), player.failed()]).toEqual([true, false]);
});

test('stays on its track when the browser does not allow sound yet', async () => {
  const player = createPlayer(track('a'), track('b'));
  audio.refusal = 'NotAllowedError';
  player.open();
  await settle();
  expect([player.current()?.id, player.failed()]).toEqual(['a', true]);
});

test('ignores the refusal of an attempt that a newer one has replaced', async () => {
  const player = createPlayer(track('a'), track('b'));
  audio.refusal = 'NotSupportedError';
  player.open();
  audio.refusal = null;
  // The rejection of the first attempt arrives only during settle(), when the second is already
  // the current one, so it must not mark 'b' as failed.
  player.select(1);
  await settle();
  expect([player.current()?.id, player.playing(), player.failed()]).toEqual(['b', true, false]);
});

test('gives the element its source again after a stream was lost', () => {
  const player = createPlayer(track('a'));
  player.open();
  // With a single track there is nothing to skip to, so the failure shows at once. The player
  // still holds the same URL as loaded, and only the element's `error` makes toggle() set the
  // source again.
  audio.happens('error', { error: {}, src: '' });
  expect(player.failed()).toBe(true);
  player.toggle();
  expect(audio.src).toBe('/music/a.flac');
});

test('goes round through the list, and repeats a single track', () => {
  let player = createPlayer(track('a'), track('b'));
  player.select(1);
  audio.happens('ended');
  expect(player.current()?.id).toBe('a');
  // Stepping back from place 0 asks for -1, which counts round to 1, the place of 'b'.
  player.prev();
  expect([player.current()?.id, localStorage.getItem('ketavo.focusTracks.last')]).toEqual(['b', 'b']);

  player = createPlayer(track('a'));
  player.open();
  // Does nothing with a single track. The end of the track, by contrast, rewinds the element and
  // plays on.
  player.next();
  audio.happens('ended', { currentTime: 90 });
  expect([audio.currentTime, player.playing()]).toEqual([0, true]);
});

test('knows where it stands in a track that it comes back to', () => {
  const player = createPlayer(track('a'), track('b'));
  player.open();
  audio.happens('durationchange', { duration: 150 });
  audio.happens('timeupdate', { currentTime: 75.9 });
  // Without the pause, next() would start 'b' and replace the loaded source. While paused it only
  // changes the choice, so 'a' stays in the element with its position.
  player.pause();
  player.next();
  expect([player.seconds(), player.duration()]).toEqual([0, 0]);
  player.prev();
  // 75.9 is shown as whole seconds, 75, and 75 / 150 gives 0.5.
  expect([player.seconds(), player.duration(), player.progress()]).toEqual([75, 150, 0.5]);
  player.seekTo(-5);
  expect([audio.currentTime, player.seconds()]).toEqual([0, 0]);
  player.seekBy(999);
  expect(player.seconds()).toBe(150);
});

test('takes only tracks that can be played, and an empty list for no error', () => {
  // An empty title is accepted, so it is the scheme of the address that rules this record out.
  const dead = { id: 'x', title: '', streamUrl: 'javascript:alert(1)' };
  expect(createPlayer(dead, { ...track('a'), id: '' }, null, 5, track('b')).tracks()).toEqual([track('b')]);
  const player = createPlayer(dead);
  player.open();
  expect([player.view(), player.playing()]).toEqual(['empty', false]);
  // The player looks the method up on each request, so replacing it on the injected object is
  // enough for the next load().
  TestBed.inject(FocusTrackApi).getActiveTracks = () => throwError(() => new Error());
  player.load();
  TestBed.tick();
  expect(player.view()).toBe('error');
});

test('remembers volume and favourites, and distrusts what it reads', () => {
  const read = (volume: string, favourites: string) => {
    localStorage.setItem('ketavo.focusTracks.volume', volume);
    localStorage.setItem('ketavo.focusTracks.favourites', favourites);
    const player = createPlayer(track('a'), track('b'));
    return [player.volume(), [...player.favourites()]];
  };
  expect(read('2', '{"a":1}')).toEqual([0.5, []]);
  expect(read(' ', '[1,"b"]')).toEqual([0.5, ['b']]);
  const player = createPlayer(track('a'), track('b'));
  // 'b' is the stored favourite and comes first, but keeps its place 1 in `tracks`.
  expect(player.sorted().map(({ position }) => position)).toEqual([1, 0]);
  player.toggleFavourite('a');
  player.setVolume('0.35');
  // Becomes NaN and is ignored, so 0.35 stays both in the element and in storage.
  player.setVolume('loud');
  expect(localStorage.getItem('ketavo.focusTracks.favourites')).toBe('["b","a"]');
  expect([audio.volume, localStorage.getItem('ketavo.focusTracks.volume')]).toEqual([0.35, '0.35']);
});
