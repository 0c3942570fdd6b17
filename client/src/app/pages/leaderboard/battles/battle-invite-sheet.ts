/*
 * Lets the viewer search for a person, pick one, choose a length and send the invitation through
 * the arena's store. Typed text enters a subject, whose pipeline waits, cleans the text, searches
 * and writes the results and the search state. Choosing a person empties the list, and typing
 * again drops the choice. The sheet asks to be closed once the invitation has been sent.
 */
import {
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, debounceTime, map, of, Subject, switchMap } from 'rxjs';
import { BATTLE_DAYS, isBattleLength } from '#contract/rules/battle';
import { toPersianDigits } from '#contract/rules/digits';
import type { UserSearchRow } from '#contract/social';
import { whenLineIsBack } from '#app/core/phone/when-line-is-back';
import { SocialService } from '#app/features/social/social-service';
import { SearchField } from '#app/shared/forms/search-field/search-field';
import { UiButton } from '#app/shared/widgets/button/button';
import { Icon } from '#app/shared/widgets/icon/icon';
import { ProfileAvatar } from '#app/shared/widgets/profile-avatar/profile-avatar';
import { Sheet } from '#app/shared/widgets/sheet/sheet';
import { personTint } from '../arena-rules';
import { ArenaStore } from '../arena-store';
import { ArenaGlyph } from '../widgets/glyph';
import { Segmented } from '../widgets/segmented';
import { cleanOpponentQuery } from './battle-rules';

/**
 * The search starts after 400 ms without typing, so a quickly typed name costs one request.
 */
const DEBOUNCE_MS = 400;
const MAX_FOUND = 8;

/** Finds an opponent and invites them to a battle. */
@Component({
  selector: 'lb-battle-invite-sheet',
  imports: [ArenaGlyph, Icon, ProfileAvatar, SearchField, Segmented, Sheet, UiButton],
  templateUrl: './battle-invite-sheet.html',
  styleUrl: './battle-invite-sheet.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class BattleInviteSheet {
  /**
   * Not provided here, so it is the instance of the surrounding screen, and its lists show the new
   * invitation.
   */
  protected readonly store = inject(ArenaStore);
  private readonly social = inject(SocialService);
  readonly closed = output();

  protected readonly text = signal('');
  protected readonly results = signal<UserSearchRow[]>([]);
  protected readonly selected = signal<UserSearchRow | null>(null);
  protected readonly duration = signal(7);
  protected readonly searchState = signal<'idle' | 'empty' | 'failed'>('idle');
  protected readonly durations = BATTLE_DAYS.map(days => ({
    id: String(days),
    label: toPersianDigits(`${days} روز`),
  }));
  protected readonly tint = personTint;
  private readonly typed = new Subject<string>();
  private readonly remove = viewChild<ElementRef<HTMLElement>>('remove');

  constructor() {
    // Who was chosen takes the place of the list, which had the focus.
    effect(() => this.remove()?.nativeElement.focus({ preventScroll: true }));
    // Repeats a failed search with the text that stands in the field, through the same pipeline
    // and its delay.
    whenLineIsBack(() => this.searchState() === 'failed' && this.typed.next(this.text()));
    // A new query cancels the search still running, also when it is too short and gives null. The
    // error is caught inside the inner stream; caught outside, one failure would end searching for
    // good.
    this.typed
      .pipe(
        debounceTime(DEBOUNCE_MS),
        map(cleanOpponentQuery),
        switchMap(query =>
          query === null
            ? of(null)
            : this.social.searchUsers(query, 1, MAX_FOUND).pipe(catchError(() => of('failed' as const))),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(found => {
        // Null now stands for a failed search as well as for a query that was too short.
        const people = found === 'failed' ? null : found;
        // Somebody was chosen while the search was running.
        this.results.set(this.selected() ? [] : (people ?? []));
        // An empty list means nobody was found; a query that was too short stays idle, so a single
        // letter does not claim that.
        this.searchState.set(found === 'failed' ? 'failed' : people?.length === 0 ? 'empty' : 'idle');
      });
  }

  /** Whoever types again looks for somebody else. */
  protected onType(text: string) {
    this.selected.set(null);
    this.text.set(text);
    // Emptied at once, because the people found for the old text must not be offered during the
    // delay.
    this.results.set([]);
    this.searchState.set('idle');
    this.typed.next(text);
  }

  /**
   * The name is put into the field without starting a search. One that is already running may
   * still answer, but its people are dropped while somebody is selected.
   */
  protected select(person: UserSearchRow) {
    this.selected.set(person);
    this.results.set([]);
    this.text.set(person.fullName || `${person.firstName} ${person.lastName}`);
  }

  protected clear() {
    this.selected.set(null);
    this.text.set('');
    this.results.set([]);
    this.searchState.set('idle');
  }

  protected setDuration(id: string) {
    // The control hands over text; a number that is not an allowed battle length leaves the choice
    // as it was.
    if (isBattleLength(Number(id))) this.duration.set(Number(id));
  }

  protected send() {
    const person = this.selected();
    if (!person) return;
    const name = person.fullName || person.firstName;
    const invitation = { userId: person.id, name, durationDays: this.duration() };
    // The callback runs after a success. If sending fails, the sheet stays open with the person
    // and the length still chosen.
    this.store.sendInvite(invitation, () => this.closed.emit());
  }
}
