/** The theme colour of a sign. */
export type Tone = 'blue' | 'teal' | 'purple' | 'amber' | 'green' | 'orange' | 'indigo' | 'red';

export interface Point {
  /** A key of `glyphs`. */
  glyph: string;
  tone: Tone;
  title: string;
}

interface Described extends Point {
  desc: string;
}

interface SectionLink {
  id: string;
  label: string;
}

interface WeekDay {
  day: string;
  /** In per cent of the chart. */
  h: number;
  on?: boolean;
}

interface Notice {
  sign: string;
  title: string;
  text: string;
  pill: string;
  tone?: Tone;
}

/** A heading whose middle is drawn in the page's colour. */
interface Badge {
  before: string;
  marked: string;
  after?: string;
}

/** All that differs between the page for schools and the one for parents. */
export interface AudienceContent {
  /** Where the page lives, with its first slash. */
  path: string;
  title: string;
  description: string;
  tag: string;
  sections: SectionLink[];
  /** The strong button of the header. */
  entry: { label: string; path: string };
  hero: { before: string; marked: string; after?: string; lead: string; buttons: string[] };
  trust: { value: string; label: string }[];
  board: {
    title: string;
    subtitle: string;
    chart: string;
    bars: WeekDay[];
    ring: { value: string; share: number; label: string; trend: string };
    panel: string;
    notices: Notice[];
    report: string;
  };
  why: { badge: Badge; heading: string; text: string; cards: Described[] };
  featuresBadge: Badge;
  features: Described[];
  ai: { heading: string; text: string; points: Point[] };
  benefits: { heading: string; points: Point[] };
  steps?: Omit<Point, 'tone'>[];
  faqs: { q: string; a: string }[];
  closing: { heading: string; text: string; button: string };
  footer: SectionLink[];
}
