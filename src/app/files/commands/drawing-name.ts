let next = 1;

/** A name for a new drawing, another one each time. */
export const nextDrawingName = (): string => `Drawing${next++}`;
