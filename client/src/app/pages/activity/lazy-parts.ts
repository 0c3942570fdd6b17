/** What the page shows only later, in one file. */
export { FocusTrackSheet } from '#app/features/music/focus-track-sheet/focus-track-sheet';
export { FullScreenDial } from './full-screen-dial/full-screen-dial';
export { ManualTab } from './manual-entry/manual-tab';
export { PostSessionForm } from './post-session/post-session-form';
export { SubjectSheet } from './subject-picker/subject-sheet';
export { WaitingStudy } from './waiting-study/waiting-study';
