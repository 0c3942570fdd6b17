/**
 * Picks which of a user's two lists PeopleSheet loads and labels.
 */
export type PeopleKind = 'followers' | 'following';
