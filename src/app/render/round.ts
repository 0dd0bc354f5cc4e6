/** At most 5 decimals, as computed lengths and coordinates are written. */
export const round5 = (n: number): number => Math.round(n * 1e5) / 1e5 || 0;

/** At most 4 decimals. */
export const round4 = (n: number): number => Math.round(n * 1e4) / 1e4 || 0;
