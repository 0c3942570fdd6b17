/** What the page shows only later, in one file. */
export { ManualTab } from './manual-entry/manual-tab';
export { PostSessionForm } from './post-session/post-session-form';
export { WaitingStudy } from './waiting-study/waiting-study';
