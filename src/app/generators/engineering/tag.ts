import type { Shape } from '../../core/types/index.ts';

/** The parts of a tag: "20-PIC-101 A" is the PIC of area "20-" with the number "101" and what follows it, " A". */
export interface ReadTag {
  area: string;
  letters: string;
  number: string;
  rest: string;
}

/** Regular expressions for the letters that are looked for and for a separator in which letters may stand. */
interface Expected {
  letters?: string;
  separator?: string;
}

/** Reads a tag however it is separated; nothing when it has no letters with a number behind them. */
export function readTag(tag: string, { letters = '\\p{L}+', separator = '' }: Expected = {}): ReadTag | undefined {
  const pattern = `^((?:\\d\\P{L}*)?)(${letters})(?:${separator}|[^\\p{L}\\d]*)(\\d+)(.*)$`;
  const [, area = '', found, number, rest = ''] = new RegExp(pattern, 'isu').exec(tag.trim()) ?? [];
  return found === undefined || number === undefined ? undefined : { area, letters: found, number, rest };
}

/** The tag of a component, in its shape data or else in its record. */
export const tagOf = ({ data, sol }: Shape): string =>
  (data?.find(({ key }) => key === 'Tag')?.value ?? '').trim() || String(sol?.tag ?? '').trim();
