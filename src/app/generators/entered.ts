import type { Shape } from '../core/types/index.ts';

/** What somebody entered in a shape's data under a key; nothing when it is blank. */
export const entered = ({ data }: Shape, name: string): string =>
  String(data?.find(({ key }) => key === name)?.value ?? '').trim();
