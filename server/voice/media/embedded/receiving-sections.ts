export interface Voice {
  speakerSid: string;
  trackSid: string;
  /** The SSRC under which listeners get it. */
  source: number;
}

/** Which voice a listener hears on which of the receiving audio sections that it offers. */
export class ReceivingSections {
  private taken = new Map<Voice, string>();

  hold(voice: Voice): boolean {
    return this.taken.has(voice);
  }

  holdExactly(voices: Voice[]): boolean {
    return voices.length === this.taken.size && voices.every(voice => this.hold(voice));
  }

  /** A seat stays empty for one answer before it is given again, so that the browser sees a new track. */
  assign(offered: string[], voices: Voice[]): Map<string, Voice> {
    const before = this.taken;
    const used = new Set(before.values());
    const free = offered.filter(section => !used.has(section));
    this.taken = new Map();
    for (const voice of voices) {
      const section = before.get(voice) ?? free.shift();
      if (section !== undefined) this.taken.set(voice, section);
    }
    return new Map([...this.taken].map(([voice, section]) => [section, voice]));
  }
}
