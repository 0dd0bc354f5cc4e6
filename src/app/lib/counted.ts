/** A number of things, such as "1 row" and "2 rows". */
export const counted = (count: number, thing: string): string => `${count} ${thing}${count === 1 ? '' : 's'}`;
