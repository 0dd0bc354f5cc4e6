import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import type { Doc, Page, Shape, SolutionData, TagFormat } from '../../core/types/index.ts';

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

export const tagOf = (shape: Shape): string => fieldValue(shape, 'Tag');

/** The letters before the number of a component's tag. */
export const prefixOf = (shape: Shape): string =>
  (fieldValue(shape, 'TagPrefix') || /^\p{L}+/u.exec(tagOf(shape))?.[0] || 'X').toUpperCase();

/** Components of one group are counted together. */
export const groupOf = (shape: Shape): string => `${pidKind(shape) === 'instrument' ? 'i' : 'c'}:${prefixOf(shape)}`;

export const makeTag = (prefix: string, number: number, { sep, digits, suffix }: TagFormat): string =>
  `${prefix}${sep}${String(number).padStart(digits, '0')}${suffix}`;

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

/** The number in a tag that is written in a format; nothing when it is written otherwise. */
export function tagNumber(shape: Shape, { sep, suffix }: TagFormat): number | undefined {
  const pattern = `^${escaped(prefixOf(shape))}(?:${escaped(sep)}|-)?(\\d+)${escaped(suffix)}$`;
  const digits = new RegExp(pattern, 'iu').exec(tagOf(shape))?.[1];
  return digits === undefined ? undefined : Number(digits);
}

/** Gives a component of a draft page a tag; equipment that shows its tag shows the new one. */
export function setTag(shape: Shape, tag: string): void {
  const old = tagOf(shape);
  const field = shape.data?.find(({ key }) => key === 'Tag');
  if (field) field.value = tag;
  else shape.data = [...(shape.data ?? []), { key: 'Tag', label: 'Tag', type: 'string', value: tag }];
  const loop = shape.data?.find(({ key }) => key === 'LoopNumber');
  if (loop) loop.value = /-(.*)$/s.exec(tag)?.[1] ?? '';
  showTag(shape, old, tag);
}

/** Equipment whose text is its old tag, or that has none, shows the new one. */
export function showTag(shape: Shape, old: string, tag: string, onlyOld = false): void {
  if (pidKind(shape) !== 'equipment') return;
  const text = plainTextOf(shape).trim();
  if (text === tag || (text === '' ? onlyOld : text !== old)) return;
  shape.text = textOf(tag);
}

/** A component whose tag was given other letters is counted with those from then on. */
export function takePrefix(shape: Shape, tag: string): void {
  const field = shape.data?.find(({ key }) => key === 'TagPrefix');
  const letters = /^(\p{L}+)\P{L}*\d/u.exec(tag)?.[1];
  if (!field?.value || !letters) return;
  const hasPrefix = new RegExp(`^${escaped(field.value.trim())}(?!\\p{L})`, 'iu').test(tag);
  if (!hasPrefix) field.value = letters.toUpperCase();
}

export const componentsOf = (page: Page): Shape[] => Object.values(page.shapes).filter(shape => pidKind(shape));
