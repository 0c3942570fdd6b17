/**
 * What one address is asked and what it answers. A subsystem lists its own by method and path, and both sides are
 * checked against the list: `interface MoodEndpoints { 'POST /mood': { body: MoodRequest; reply: MoodEntry } }`.
 */
export interface Endpoint {
  /** Left out where undefined. A list is sent as the same name again and again. */
  query?: object;
  /** `FormData` for a file, which stands in the form's field `file` and reaches the route as a function that reads it. */
  body?: object;
  /** What stands in the envelope's `data`. */
  reply: unknown;
}

/** For a list of endpoints that is given as a type. */
export type Endpoints<List> = Record<keyof List, Endpoint>;

/** The names after a colon: `id` and `cardId` in `PUT /decks/:id/cards/:cardId`. */
export type PathNames<Name extends string> = Name extends `${string}/:${infer Rest}`
  ? Rest extends `${infer First}/${infer More}`
    ? First | PathNames<`/${More}`>
    : Rest
  : never;
