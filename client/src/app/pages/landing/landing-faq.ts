import questions from './landing-faq.json';

/** Common questions. The build writes them into the start page and llms.txt as well, for those who run no script. */
export const landingFaq: { q: string; a: string }[] = questions;
