export type Kind<T> = readonly [is: (thing: T) => boolean, one: string, many: string];

export const counted = (count: number, one: string, many: string): string => `${count} ${count === 1 ? one : many}`;

/** Counts things by the first kind that fits each, as "2 notes, 1 group"; empty when none fits. */
export function countKinds<T>(things: readonly T[], kinds: readonly Kind<T>[]): string {
  const found = things.map(thing => kinds.findIndex(([is]) => is(thing)));
  return kinds
    .flatMap(([, one, many], at) => {
      const count = found.filter(kind => kind === at).length;
      return count ? counted(count, one, many) : [];
    })
    .join(', ');
}
