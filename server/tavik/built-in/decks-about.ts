import { fold, nameIn } from './spoken-text';

interface Name {
  folded: string;
  find: ReturnType<typeof nameIn>;
}

const read = (name: string): Name => ({ folded: fold(name), find: nameIn(name) });

const isAbout = (one: Name, other: Name): boolean =>
  one.folded.length < 2 || other.folded.length < 2
    ? one.folded !== '' && one.folded === other.folded
    : Boolean(other.find(one.folded) ?? one.find(other.folded));

/** Tells which decks are about a topic: those whose name or subject names it, or the other way round. */
export function decksAbout<Deck extends { name: string; subjectName: string | null }>(
  decks: readonly Deck[],
): (topic: string) => Deck[] {
  const named = decks.map(deck => ({ deck, names: [deck.name, deck.subjectName ?? ''].map(read) }));
  return topic => {
    const sought = read(topic);
    return named.filter(({ names }) => names.some(name => isAbout(sought, name))).map(({ deck }) => deck);
  };
}
