/*
 * Holds the state of the focus music in signals and keeps one audio element in step with it.
 * Commands such as open(), select() and toggle() lead to start(), which gives the element its
 * source and asks it to play. The element's events then come back through listen() and correct the
 * signals. `playing` states the wish to play and is set before any sound is heard, with
 * `buffering` covering the gap. Every start gets a number, so that late refusals and double
 * reports of one failure can be told apart. Choosing a track is separate from loading it, and
 * `loadedUrl` records which one the element holds.
 */
import { computed, DestroyRef, effect, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { map } from 'rxjs';
import { clamp } from '#contract/rules/clamp';
import type { FocusTrack } from '#contract/study';
import { loading } from '#app/core/api/loading';
import { FOCUS_AUDIO } from './focus-audio';
import { focusMusicMemory, toNumber } from './focus-music-memory';
import { isFocusTrack } from './focus-track';
import { FocusTrackApi } from './focus-track-api';
import { MediaControls } from './media-controls';

/** Plays music for as long as the page that provides it is open. */
@Injectable()
export class FocusMusicPlayer {
  private readonly api = inject(FocusTrackApi);
  private readonly audio = inject(FOCUS_AUDIO)();
  private readonly controls = inject(MediaControls);

  private readonly list = loading({
    // Filtered before anything counts places, so an index refers to the playable tracks and not to
    // the server's full answer.
    ask: () => this.api.getActiveTracks().pipe(map(tracks => tracks.filter(isFocusTrack))),
  });
  private readonly _on = signal(false);
  private readonly _playing = signal(false);
  private readonly _buffering = signal(false);
  private readonly _failed = signal(false);
  /** At first the track that was played last. */
  private readonly _index = linkedSignal(() => {
    // Computed again when `tracks` changes. As choose() stores the id, a reload finds the chosen
    // track even if its place has moved. An unknown id gives -1, which becomes 0.
    const last = focusMusicMemory.readLastTrack();
    return Math.max(
      0,
      this.tracks().findIndex(({ id }) => id === last),
    );
  });
  private readonly _volume = signal(focusMusicMemory.readVolume());
  private readonly _seconds = signal(0);
  private readonly _duration = signal(0);
  private readonly _favourites = signal(focusMusicMemory.readFavourites());

  readonly tracks = computed(() => this.list.data() ?? []);
  /** The student has turned the music on; it may be paused. */
  readonly on = this._on.asReadonly();
  readonly playing = this._playing.asReadonly();
  readonly buffering = this._buffering.asReadonly();
  readonly failed = this._failed.asReadonly();
  readonly index = this._index.asReadonly();
  /** From 0 to 1. */
  readonly volume = this._volume.asReadonly();
  readonly seconds = this._seconds.asReadonly();
  /** In seconds; 0 while it is unknown, and for a stream without an end. */
  readonly duration = this._duration.asReadonly();
  readonly favourites = this._favourites.asReadonly();
  readonly listOpen = signal(false);

  /**
   * Undefined for an empty list. choose() keeps the index from going negative, which at() would
   * count from the end.
   */
  readonly current = computed(() => this.tracks().at(this.index()));
  readonly multiple = computed(() => this.tracks().length > 1);
  readonly progress = computed(() => (this.duration() ? Math.min(1, this.seconds() / this.duration()) : 0));
  readonly view = computed(() => {
    const phase = this.list.phase();
    if (phase !== 'ready') return phase;
    return this.on() ? 'on' : 'off';
  });
  /** Favourites first, each track with its place in `tracks`. */
  readonly sorted = computed(() => {
    // The place is noted before sorting because select() expects a place in `tracks`, not one in
    // this order.
    const entries = this.tracks().map((track, position) => ({ track, position }));
    const isFavourite = ({ track }: { track: FocusTrack }) => this.favourites().has(track.id);
    return [...entries.filter(isFavourite), ...entries.filter(entry => !isFavourite(entry))];
  });

  /**
   * The address as the server gave it. The element's own `src` reads back as an absolute URL, so a
   * relative address would never equal it.
   */
  private loadedUrl = '';
  private failuresInARow = 0;
  /** Grows with each attempt to play, so that news of an older one are told apart. */
  private attempt = 0;
  /**
   * No attempt has this number, so the first failure is never taken for a repeated one.
   */
  private failedAttempt = -1;

  constructor() {
    const { audio, controls } = this;
    audio.preload = 'none';
    audio.volume = this.volume();
    const stopListening = this.listen();

    controls.bind('play', () => this.resume());
    controls.bind('pause', () => this.pause());
    // Runs again when the track, `playing`, `on` or the length of the list changes. Once the music
    // is off the track is null, which also takes the step controls away.
    effect(() => {
      const track = (this.on() && this.current()) || null;
      controls.show(track, this.playing());
      const step = track && this.multiple();
      controls.bind('previoustrack', step ? () => this.prev() : null);
      controls.bind('nexttrack', step ? () => this.next() : null);
    });

    inject(DestroyRef).onDestroy(() => {
      // MediaControls outlives this player, so actions left bound would go on calling it after the
      // page has closed.
      for (const control of ['play', 'pause', 'previoustrack', 'nexttrack'] as const) {
        controls.bind(control, null);
      }
      controls.show(null);
      // Comes before the element is emptied, so that the events this causes no longer reach the
      // signals.
      stopListening();
      audio.pause();
      audio.removeAttribute('src');
      audio.load(); // ends the download
    });
  }

  load() {
    this.list.reload();
  }

  open() {
    if (!this.tracks().length) return;
    this._on.set(true);
    this.startAfresh();
  }

  close() {
    // The element keeps its source and position, so opening the music again goes on from the same
    // place.
    this.pause();
    this._failed.set(false);
    this._on.set(false);
    this.listOpen.set(false);
  }

  toggle() {
    if (this.playing()) this.pause();
    else this.startAfresh();
  }

  resume() {
    // A system control may send play while music is already playing. Starting again would count a
    // new attempt and show buffering for no reason.
    if (!this.playing()) this.startAfresh();
  }

  pause() {
    // Set before the element pauses, so that its later pause event finds `playing` false and does
    // nothing.
    this._playing.set(false);
    this._buffering.set(false);
    this.audio.pause();
  }

  select(position: number) {
    if (!this.tracks()[position]) return;
    this.choose(position);
    this._on.set(true);
    this.listOpen.set(false);
    this.startAfresh();
  }

  next() {
    this.step(1);
  }

  prev() {
    this.step(-1);
  }

  seekTo(seconds: number) {
    // A chosen track that is not loaded has duration 0, so a seek cannot move the other track that
    // is still in the element.
    if (!Number.isFinite(seconds) || this.duration() <= 0) return;
    const position = clamp(seconds, 0, this.duration());
    this.audio.currentTime = position;
    this._seconds.set(Math.floor(position));
  }

  seekBy(seconds: number) {
    // Starts from the element's exact time, since `seconds` is rounded down and would lose a
    // fraction at each step.
    this.seekTo(this.audio.currentTime + seconds);
  }

  setVolume(value: number | string) {
    const number = toNumber(value);
    if (!Number.isFinite(number)) return;
    const volume = clamp(number, 0, 1);
    this._volume.set(volume);
    this.audio.volume = volume;
    focusMusicMemory.writeVolume(volume);
  }

  isFavourite(id: string): boolean {
    return this.favourites().has(id);
  }

  toggleFavourite(id: string) {
    // A signal compares by identity, so changing the same Set in place would notify nobody.
    const favourites = new Set(this.favourites());
    // delete() returns false when the id was not there, which is the case for adding it.
    if (!favourites.delete(id)) favourites.add(id);
    this._favourites.set(favourites);
    focusMusicMemory.writeFavourites(favourites);
  }

  /** Follows the element. Returns what ends that. */
  private listen(): () => void {
    const { audio } = this;
    const listening = new AbortController();
    const on = (event: string, listener: () => void) =>
      audio.addEventListener(event, listener, { signal: listening.signal });

    on('playing', () => {
      this.failuresInARow = 0;
      this._buffering.set(false);
      this._playing.set(true);
    });
    on('waiting', () => this._buffering.set(this.playing()));
    on('pause', () => {
      // By the system or a headset. The element also pauses at its end.
      if (audio.paused && !audio.ended && this.playing()) this.pause();
    });
    on('ended', () => this.playNext());
    // An error while paused changes nothing yet. start() sees it in `audio.error` on the next
    // press.
    on('error', () => {
      if (this.playing()) this.fail();
    });
    on('durationchange', () => this.showTime());
    on('timeupdate', () => this.showTime());
    return () => listening.abort();
  }

  private step(by: 1 | -1) {
    if (!this.multiple()) return;
    this.choose(this.index() + by);
    // While paused only the choice changes, and nothing is loaded until the next play.
    if (this.playing()) this.startAfresh();
  }

  private playNext() {
    this.failuresInARow = 0;
    if (this.multiple()) this.choose(this.index() + 1);
    else this.audio.currentTime = 0;
    this.start();
  }

  /** Makes a track the current one, counting round at both ends, without playing it. */
  private choose(position: number) {
    const { length } = this.tracks();
    if (!length) return;
    // The remainder of a negative number is negative in JavaScript, hence the added length. With 2
    // tracks, 2 becomes 0 and -1 becomes 1.
    this._index.set(((position % length) + length) % length);
    // Must follow the new index, because it compares the current track with the loaded one.
    this.showTime();
    focusMusicMemory.writeLastTrack(this.current()!.id);
  }

  /** Of the current track, if it is the loaded one. */
  private showTime() {
    const { currentTime, duration } = this.audio;
    const isLoaded = this.current()?.streamUrl === this.loadedUrl;
    this._seconds.set(isLoaded ? Math.floor(currentTime) : 0);
    this._duration.set(isLoaded && Number.isFinite(duration) ? duration : 0);
  }

  private startAfresh() {
    this.failuresInARow = 0;
    this.start();
  }

  private start() {
    const { audio } = this;
    const track = this.current();
    if (!track) return;
    // After an error the element plays no more until it is given its source anew.
    if (track.streamUrl !== this.loadedUrl || audio.error) {
      audio.src = track.streamUrl;
      this.loadedUrl = track.streamUrl;
      this.showTime();
    }
    audio.volume = this.volume();
    this._failed.set(false);
    this._playing.set(true);
    // Stays set until the element reports `playing`.
    this._buffering.set(true);

    // Each refusal remembers its own number. AbortError is passed over as well, since a pause or a
    // new source ends a pending request that way.
    const attempt = ++this.attempt;
    const refused = (error: unknown) => {
      const { name } = error as Error;
      if (attempt === this.attempt && name !== 'AbortError') this.fail(name === 'NotAllowedError');
    };
    try {
      audio.play().catch(refused);
    } catch (error) {
      refused(error);
    }
  }

  /** `blocked`: the browser wants the student to press play, whatever the track. */
  private fail(blocked = false) {
    if (this.failedAttempt === this.attempt) return; // the element and the refused request both report it
    this.failedAttempt = this.attempt;
    // The element sends its pause event later. If start() has asked for the next track by then,
    // `audio.paused` is false and listen() ignores the event.
    this.audio.pause();
    // Only the first failure skips on. With tracks a, b and c, a failure of a leads to b, and if b
    // fails too the player stops there, so a lost connection does not run through the whole list.
    if (this.failuresInARow++ === 0 && this.multiple() && !blocked) {
      this.choose(this.index() + 1);
      this.start();
      return;
    }
    this._playing.set(false);
    this._buffering.set(false);
    this._failed.set(true);
  }
}
