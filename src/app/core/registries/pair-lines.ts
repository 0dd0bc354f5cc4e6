/**
 * The ids of masters whose lines join two shapes and look alike at both ends, such as associations. On a shared way one
 * couldn't see which shapes belong together, so each runs by itself.
 */
export const pairLines = new Set<string>();

/**
 * The ids of masters whose lines carry something, such as pipes and cables. On a shared way it would seem to mix, so each
 * runs by itself, but for those that are glued to one place.
 */
export const pipes = new Set<string>();

/** The ids of templates in whose drawings all lines do so, such as plans of circuits. */
export const pipedTemplates = new Set<string>();
