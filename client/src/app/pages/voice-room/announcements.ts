import type { VoiceRosterEntry } from '#app/features/voice/voice-roster';

/** Says who came and went, and whether the user can be heard, for those who don't see it. */
export class Announcements {
  private people = new Map<string, string>();
  private wasMuted?: boolean;

  /** Null when nothing is new. Whoever is there at first is not announced. */
  next(roster: VoiceRosterEntry[], muted: boolean): string | null {
    const now = new Map(roster.map(({ participantId, displayName }) => [participantId, displayName]));
    const before = this.people;
    const news: string[] = [];
    // Without anybody the call is over for the user, and goes on for the others.
    if (before.size && now.size) {
      for (const [id, name] of now) if (!before.has(id)) news.push(`${name} به گفتگو آمد`);
      for (const [id, name] of before) if (!now.has(id)) news.push(`${name} رفت`);
    }
    if (this.wasMuted !== undefined && this.wasMuted !== muted) {
      news.push(muted ? 'میکروفون خاموش شد' : 'میکروفون روشن شد');
    }
    this.people = now;
    this.wasMuted = muted;
    return news.length ? news.join('. ') : null;
  }
}
