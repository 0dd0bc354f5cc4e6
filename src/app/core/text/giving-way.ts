/**
 * The part of their size that letters give up at most to stay within their outline: 12 points become 8. What needs more makes
 * its shape larger.
 */
export const GIVING_WAY = 1 / 3;

/** The same where the shape keeps its size whatever it says. */
export const GIVING_WAY_IN_FIXED = 1 / 2;

/**
 * Letters that were set before a text kept to its outline on all sides give way as they did: to a word and to the sides, and to
 * no size below the smallest.
 */
export const GAVE_WAY = { toWord: 1 / 4, toSides: 5 / 12, smallest: 7 };
