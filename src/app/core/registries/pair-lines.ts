/**
 * The ids of masters whose lines join two shapes and look alike at both ends, such as associations. On a shared way one
 * couldn't see which shapes belong together, so each runs by itself.
 */
export const pairLines = new Set<string>();
