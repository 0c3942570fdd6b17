/** What others see of a profile, until its owner hides it. */
export const openProfile = {
  isPublic: true,
  showActivity: true,
  showStats: true,
  showTimeline: true,
  showBadges: true,
};
export const privacyFlags = Object.keys(openProfile) as (keyof typeof openProfile)[];
