import { renameShapes } from '../../../core/registries/references.ts';
import type { Container, Page, Shape } from '../../../core/types/index.ts';
import { deepCopy } from '../../../core/update.ts';
import { ROW_LIMIT } from '../private-rows.ts';
import type { Section, Sheet } from './sheet.ts';

type Numbers = ReadonlyMap<string, number>;

/** What the relations of a shape mean. */
const MEMBERS = 1;
const TARGET = 2;
const CONTAINER = 4;
const CALLOUTS = 8;

/** The callouts of a page by the shape that they point to. */
export function calloutsByTarget({ shapes }: Page): Map<string, string[]> {
  const found = new Map<string, string[]>();
  for (const { id, callout } of Object.values(shapes)) {
    if (!callout?.target) continue;
    const others = found.get(callout.target);
    if (others) others.push(id);
    else found.set(callout.target, [id]);
  }
  return found;
}

/** Ties a shape to its container, its members, and what it points to. */
export function relationshipCell(
  sheet: Sheet,
  { shapes }: Page,
  { id, cont, callout, memberOf }: Shape,
  numbers: Numbers,
  callouts: ReadonlyMap<string, readonly string[]>,
): void {
  const terms = (
    [
      [MEMBERS, cont?.members],
      [TARGET, callout?.target && [callout.target]],
      [CONTAINER, memberOf && shapes[memberOf]?.cont && [memberOf]],
      [CALLOUTS, callouts.get(id)],
    ] as const
  ).flatMap(([code, ids]) => {
    const sheets = (ids || []).flatMap(other => (numbers.has(other) ? `Sheet.${numbers.get(other)}!SheetRef()` : []));
    return sheets.length ? `DEPENDSON(${code},${sheets.join()})` : [];
  });
  if (terms.length) sheet.set('Relationships', 0, undefined, `SUM(${terms.join()})`);
}

/** Says what a container or a callout is, in words that others know and in our own. */
export function structureRows(user: Section, { cont, callout }: Shape, numbers: Numbers): void {
  const put = (name: string, value: string | number, unit?: string) =>
    user.row({ n: name }).set('Value', value, unit).set('Prompt', '');
  if (!cont) {
    if (callout?.target && numbers.has(callout.target)) put('msvStructureType', 'Callout', 'STR');
    return;
  }
  const { members: _, ...settings } = cont;
  const isList = cont.kind !== 'container';
  put('msvStructureType', isList ? 'List' : 'Container', 'STR');
  put('msvSDContainerMargin', cont.margin ?? 0.125, 'IN');
  put('msvSDContainerResize', resizeCode(cont));
  put('msvSDContainerLocked', cont.locked ? 1 : 0, 'BOOL');
  if (cont.style !== undefined) put('msvSDContainerStyle', cont.style);
  if (isList) {
    put('msvSDListDirection', cont.listDir === 'h' ? 0 : 1);
    put('msvSDListSpacing', cont.listSpacing ?? 0, 'IN');
    put('msvSDListAlignment', 0);
  }
  put('qvStructure', JSON.stringify(settings), 'STR');
}

const resizeCode = ({ autoResize }: Container) => (autoResize === 'none' ? 0 : autoResize === 'fit' ? 2 : 1);

/** Begins the stand-in for a shape's number. No text of a drawing has this character. */
const MARK = '\u0000';

/**
 * The record of a diagram type as text, in which shapes are named by their numbers; those that the page doesn't have are
 * named no more. Undefined when there is nothing to say.
 */
export function solutionText(shape: Shape, numbers: Numbers, drawsText: boolean): string | undefined {
  const { sol, controls } = shape;
  const isBus = Boolean(sol && ('netBus' in sol || 'netRing' in sol)) && controls?.length;
  if (!sol || !Object.keys(sol).length) return undefined;
  const copy = deepCopy({ ...(shape.sol && { sol }), ...(isBus && { controls }) }) as Shape;
  renameShapes(copy, id => (numbers.has(id) ? MARK + numbers.get(id) : undefined));
  const record = { ...copy.sol, ...(isBus && { _taps: copy.controls }), ...(drawsText && { _genText: true }) };
  return JSON.stringify(record, (_, value) =>
    typeof value === 'string' && value.startsWith(MARK) ? { $ref: Number(value.slice(1)) } : value,
  );
}

/** Whether a text is short enough for a row. */
export const fitsRow = (text: string): boolean => text.length <= ROW_LIMIT;
