/** Where boxes begin along an axis and how long they are there, then the same across it. */
export const AXES = { x: ['x', 'w', 'y', 'h'], y: ['y', 'h', 'x', 'w'] } as const;
