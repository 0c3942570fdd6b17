/** What is reported, under the name it has at the analytics service. */
export const AnalyticsEvent = {
  OnboardingCompleted: 'onboarding_completed',
  OnboardingSkipped: 'onboarding_skipped',
  InstallPromptAccepted: 'install_prompt_accepted',
  InstallPromptDismissed: 'install_prompt_dismissed',
  InstallGuideOpened: 'install_guide_opened',
  AppInstalled: 'app_installed',
  OtpRequested: 'otp_requested',
  SignUpSubmitted: 'signup_submitted',
  SignUpVerified: 'signup_verified',
  LoggedInPassword: 'login_password',
  LoggedInOtp: 'login_otp',
  PasswordReset: 'password_reset',
  SignedOut: 'signed_out',
  TokenMigration: 'token_migration',
  SessionEnded: 'session_ended',
  ThemeChanged: 'theme_changed',
  ApiError: 'api_error',
  MaintenanceHit: 'maintenance_hit',

  StudySessionStarted: 'study_session_started',
  StudySessionEnded: 'study_session_ended',
  ActivityLogged: 'activity_logged',

  TodoCreated: 'todo_created',
  TodoCompleted: 'todo_completed',
  TodoReopened: 'todo_reopened',
  TodoDeleted: 'todo_deleted',

  ProfileSetupCompleted: 'profile_setup_completed',

  RoomCreated: 'room_created',
  RoomJoined: 'room_joined',
  RoomLeft: 'room_left',
  RoomInviteUsed: 'room_invite_used',
  DailyRoomJoined: 'daily_room_joined',

  TavikSuggestionTapped: 'tavik_suggestion_tapped',
  TavikFollowUpTapped: 'tavik_followup_tapped',
  TavikSuggestionsUnavailable: 'tavik_suggestions_unavailable',

  InstallPromptShown: 'install_prompt_shown',
  InstallPromptLater: 'install_prompt_later',
  UpdateOffered: 'update_offered',
  UpdateApplied: 'update_applied',
  PushUnavailable: 'push_unavailable',
  RatingPromptShown: 'rating_prompt_shown',
  RatingPromptSent: 'rating_prompt_sent',
  RatingPromptLater: 'rating_prompt_later',
  RatingFeedbackChosen: 'rating_feedback_chosen',
  StorePageOpened: 'store_page_opened',

  MoodLogged: 'mood_logged',

  NoteCreated: 'note_created',
  NoteUpdated: 'note_updated',
  DeckCreated: 'deck_created',
  CardAdded: 'card_added',
  CardReviewed: 'card_reviewed',
  MistakeLogged: 'mistake_logged',
} as const;
export type AnalyticsEvent = (typeof AnalyticsEvent)[keyof typeof AnalyticsEvent];
