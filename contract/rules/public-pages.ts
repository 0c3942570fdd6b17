/** The pages that search engines may list. */
export const publicPages: readonly string[] = ['/', '/schools', '/landing-parents', '/contact'];
