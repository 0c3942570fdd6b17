/** The signed-in user's display copy. */
export const userKey = 'ketavo_user';
/** What stands on this device under which name. The first three lists are removed when a session ends. */
export const userStorageKeys = [userKey];
/** Written by old versions, which kept the tokens where scripts can read them. */
export const legacyTokenKeys = ['ketavo_access_token', 'ketavo_refresh_token', 'ketavo_token_expires_at'];
/** The day on which the mood was told last. */
export const moodLoggedDateKey = 'ketavo_mood_logged_date';
export const usernameDismissedKey = 'ketavo_username_dismissed';
/** The questions that the coach offers a user, whose id follows. All of them go when a session ends. */
export const starterSuggestionsKey = 'ketavo_tavik_suggestions_';
/** People whom the student has looked for. */
export const recentSearchesKey = 'ketavo_recent_searches';
export const perUserStorageKeys = [usernameDismissedKey, moodLoggedDateKey, recentSearchesKey];

export const tokenMigratedKey = 'ketavo_token_migrated';
export const focusTrackFavouritesKey = 'ketavo.focusTracks.favourites';
export const focusTrackLastKey = 'ketavo.focusTracks.last';
export const focusTrackVolumeKey = 'ketavo.focusTracks.volume';
export const focusDialHintKey = 'ketavo_fs_dial_hint';
/** Holds what all users of this device have typed and could not save yet. */
export const unsavedTextsKey = 'ketavo_unsaved_texts';
/** Holds the study records of all users of this device, until the server has ended them. */
export const roomSessionKey = 'ketavo_room_session';
export const leaderboardPeriodKey = 'ketavo_leaderboard_period';
