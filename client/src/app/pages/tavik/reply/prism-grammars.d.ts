/** Loaded for what they add to the highlighter. */
declare module 'prismjs/components/*';
