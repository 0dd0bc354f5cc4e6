import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import type { Doc, Page, Shape, SolutionData, TagFormat } from '../../core/types/index.ts';
import { readTag, tagOf } from '../../generators/engineering/tag.ts';

export { tagOf };

/** What a component is; those of a kind have tags of one format. */
export type PipingKind = NonNullable<SolutionData['pidKind']>;

/** The kinds of components with their names, in the order in which they are listed. */
export const KIND_LABELS: Record<PipingKind, string> = {
  equipment: 'Equipment',
  valve: 'Valve',
  instrument: 'Instrument',
  line: 'Pipeline',
};

export const KINDS = Object.keys(KIND_LABELS) as PipingKind[];

const USUAL: TagFormat = { sep: '-', digits: 0, start: 1, suffix: '' };

/** How tags are written where the drawing doesn't say it. */
export const DEFAULT_FORMATS: Record<PipingKind, TagFormat> = {
  equipment: USUAL,
  valve: USUAL,
  instrument: { ...USUAL, start: 100 },
  line: USUAL,
};

export const formatOf = ({ pidFormats }: Pick<Doc, 'pidFormats'>, kind: PipingKind): TagFormat => ({
  ...DEFAULT_FORMATS[kind],
  ...pidFormats?.[kind],
});

/** What kind of component a shape is, if it is one. */
export function pidKind(shape: Shape | undefined): PipingKind | undefined {
  const kind = shape?.sol?.pidKind;
  return kind !== undefined && Object.hasOwn(KIND_LABELS, kind) ? kind : undefined;
}

export const fieldValue = ({ data }: Shape, key: string): string =>
  (data?.find(field => field.key === key)?.value ?? '').trim();

/** The letters before the number of a component's tag. */
export const prefixOf = (shape: Shape): string =>
  (
    fieldValue(shape, 'TagPrefix') ||
    readTag(tagOf(shape))?.letters ||
    /^\p{L}+/u.exec(tagOf(shape))?.[0] ||
    'X'
  ).toUpperCase();

/** What stands before the letters of a component's tag: the area of a plant, as in 20-PIC-101, or the size of a pipe. */
export const areaIn = (shape: Shape): string =>
  readTag(tagOf(shape), { letters: escaped(prefixOf(shape)) })?.area ?? '';

/** Components of one group are counted together; pipes are so whatever their size. */
export function groupOf(shape: Shape): string {
  const kind = pidKind(shape);
  return `${kind === 'instrument' ? 'i' : 'c'}:${kind === 'line' ? '' : areaIn(shape)}${prefixOf(shape)}`;
}

/** Numbers from 100 on begin with that of their area: P-201 is the first pump of area 2. */
const AREA = 100;

export const areaOf = (number: number): number => Math.floor(number / AREA) * AREA;

/** The first number of an area, when the first of all is given. */
export const firstOf = (area: number, start: number): number =>
  area === 0 || areaOf(start) === area ? start : area + Math.max(1, start % AREA);

/** So many digits a tag is filled up to, whatever was typed or a file says. */
export const MOST_DIGITS = 6;

export const makeTag = (prefix: string, number: number, { sep, digits, suffix }: TagFormat): string =>
  `${prefix}${sep}${String(number).padStart(Math.min(digits, MOST_DIGITS), '0')}${suffix}`;

/** The format with as many digits as a tag was typed with: the next one after P-007 is P-008. */
export function formatLike(shape: Shape, format: TagFormat): TagFormat {
  const number = readTag(tagOf(shape), { letters: escaped(prefixOf(shape)) })?.number ?? '';
  return number.startsWith('0') ? { ...format, digits: Math.max(format.digits, number.length) } : format;
}

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** The number in a tag, what stands before its letters, and the letter by which spares differ: P-101A and P-101B. */
export interface TagParts {
  area: string;
  number: number;
  spare: string;
}

/** The parts of a component's tag; nothing when it has other letters or no number. */
export function tagParts(shape: Shape, { sep, suffix }: TagFormat): TagParts | undefined {
  const read = readTag(tagOf(shape), { letters: escaped(prefixOf(shape)), separator: escaped(sep) });
  if (!read) return undefined;
  const hasSuffix = suffix !== '' && read.rest.toLowerCase().startsWith(suffix.trimEnd().toLowerCase());
  const spare = hasSuffix ? read.rest.slice(suffix.trimEnd().length) : read.rest;
  return { area: read.area, number: Number(read.number), spare };
}

/**
 * Whether a text reads as a tag: letters, a hyphen or none, digits and perhaps a letter, or several for spares that share
 * a symbol, as in P-101A/B; or as the format writes it. An area may stand before it; a pipe's size does, and its class
 * follows: 100-PG-1001-A1 and 6"-PG-1001-A1.
 */
export function looksLikeTag(text: string, { sep, suffix }: TagFormat, kind: PipingKind): boolean {
  const before = `(?:\\d[\\d./ ]*(?:["″]|mm)?(?:-| - ))?`;
  const after = kind === 'line' ? '(?:(?:-| - )[\\p{L}\\d]+)*' : '';
  const tag = `\\p{L}+(?:${escaped(sep)}|-)?\\d+(?:\\p{L}(?:[/-]\\p{L})*|${escaped(suffix)})?`;
  return new RegExp(`^${before}${tag}${after}$`, 'iu').test(text);
}

/** The loop that a component would belong to with a number. */
export const loopName = (shape: Shape, number: number): string => `${areaIn(shape)}${prefixOf(shape)[0]}${number}`;

/** Components of a control loop have one number, and the letter of what the loop measures: FT-100, FIC-100, FV-100. */
export function loopOf(shape: Shape, format: TagFormat): string | undefined {
  const kind = pidKind(shape);
  const parts = kind === 'instrument' || kind === 'valve' ? tagParts(shape, format) : undefined;
  return parts && loopName(shape, parts.number);
}

/** Gives a component of a draft page a tag, and shows it where the old one was shown. */
export function setTag(shape: Shape, tag: string): void {
  const old = tagOf(shape);
  const field = shape.data?.find(({ key }) => key === 'Tag');
  if (field) field.value = tag;
  else shape.data = [...(shape.data ?? []), { key: 'Tag', label: 'Tag', type: 'string', value: tag }];
  takeLoop(shape, tag);
  showTag(shape, old, tag);
}

/** The loop number of an instrument is that of its tag. */
export function takeLoop(shape: Shape, tag: string): void {
  const loop = shape.data?.find(({ key }) => key === 'LoopNumber');
  const read = readTag(tag);
  if (loop) loop.value = read ? read.number + read.rest : '';
}

/** What shows its old tag as its text shows the new one, and so do equipment and valves without a text. */
export function showTag(shape: Shape, old: string, tag: string, onlyOld = false): void {
  const text = plainTextOf(shape).trim();
  const kind = pidKind(shape);
  // Valves showed none once: those get one with their next tag.
  const isShown = kind === 'valve' || (kind === 'equipment' && !onlyOld);
  if (text === tag || (text === '' ? !isShown : text !== old)) return;
  shape.text = textOf(tag);
}

/** A component whose tag was given other letters is counted with those from then on. */
export function takePrefix(shape: Shape, tag: string): void {
  const field = shape.data?.find(({ key }) => key === 'TagPrefix');
  const letters = readTag(tag)?.letters;
  if (!field?.value || !letters) return;
  if (!readTag(tag, { letters: escaped(field.value.trim()) })) field.value = letters.toUpperCase();
}

export const componentsOf = (page: Page): Shape[] => Object.values(page.shapes).filter(shape => pidKind(shape));
