import { apply, multiplyMatrix } from '../../../core/geometry/matrix.ts';
import { nearestFraction, pointAtFraction } from '../../../core/geometry/polyline.ts';
import { labelWay, putLabel } from '../../../core/model/label-point.ts';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import type { Matrix, Point, RichText, Shape } from '../../../core/types/index.ts';
import type { LineEnds } from '../../../render/end-labels.tsx';
import type { VisioImportContext } from './import-context.ts';
import type { PageLook } from './page-look.ts';
import { masterChain, membersOf } from './raw-shape.ts';
import { readOutlines } from './read-outlines.ts';
import { readVisioStyle, type ShapeStyle } from './read-style.ts';
import { readVisioText } from './read-text.ts';
import { ShapeCells } from './shape-cells.ts';
import { boxMatrix, insideOf, type ShapePlace, textPin } from './shape-place.ts';

/** A member of a line that only shows a text. */
export interface LineLabel {
  text: RichText;
  style: Pick<ShapeStyle, 'char' | 'para' | 'block'>;
  /** Its middle, in the coordinates of what the line stands in. */
  at: Point;
}

/**
 * The labels of a line that is a group; nothing when a member draws something, so that the group is more than a line.
 * `M` leads from the coordinates of the group to those in which the labels' places are wanted.
 */
export function labelsOf(
  context: VisioImportContext,
  look: PageLook,
  group: ShapeCells,
  place: ShapePlace,
  M?: Matrix,
): LineLabel[] | undefined {
  const found: LineLabel[] = [];
  const { masterId } = masterChain(context.masters, group.raw, place.masterId);
  const inside: ShapePlace = { ...insideOf(group), ...(masterId !== undefined && { masterId }) };
  const own = boxMatrix(group, place);
  const toLine = M ? multiplyMatrix(M, own) : own;
  for (const raw of membersOf(group.raw, group.chain, group.frame)) {
    const { chain } = masterChain(context.masters, raw, masterId);
    const cells = new ShapeCells(context.res, raw, chain);
    if (draws(context, cells)) return undefined;
    const { char, para, block } = readVisioStyle(context, raw, chain, look, true);
    const text = cells.num('HideText') ? undefined : readVisioText(context, cells, { char, para });
    if (text)
      found.push({
        text: withoutFields(text),
        style: { char, para, block },
        at: apply(toLine, textPin(cells, inside)),
      });
    const deeper = labelsOf(context, look, cells, inside, toLine);
    if (!deeper) return undefined;
    found.push(...deeper);
  }
  return found;
}

/** Whether a shape shows anything beside its text. */
function draws(context: VisioImportContext, cells: ShapeCells): boolean {
  if ([cells.raw, ...cells.chain].some(({ foreign }) => foreign)) return true;
  const [isFilled, isStroked] = ['FillPattern', 'LinePattern'].map(name => cells.num(name, 1) !== 0);
  return readOutlines(context, cells).some(({ fill, stroke }) => (fill && isFilled) || (stroke && isStroked));
}

/** Fields tell of the member, which there is no more. */
const withoutFields = ({ paras }: RichText): RichText => ({
  paras: paras.map(para => ({ ...para, runs: para.runs.map(({ f: _, ...run }) => run) })),
});

/** Parts of the way from an end within which a label belongs to that end. */
const AT_END = 0.25;

/** Gives a line its labels: one is its text, unless it has one, and others stand at its ends. */
export function addLabels(line: Shape, labels: readonly LineLabel[]): void {
  const way = labelWay(line);
  const placed = labels.map(label => ({ ...label, part: nearestFraction(way, label.at) }));
  const middle = placed.toSorted((a, b) => Math.abs(a.part - 0.5) - Math.abs(b.part - 0.5))[0];
  const isText = (label: (typeof placed)[number]) =>
    label === middle && !line.text && (placed.length === 1 || Math.abs(label.part - 0.5) < 0.5 - AT_END);
  const ends: LineEnds = {};
  for (const label of placed) {
    const { text, style, at, part } = label;
    if (isText(label)) {
      line.text = text;
      line.style = { ...line.style, ...style };
      putLabel(line, at);
      continue;
    }
    const on = pointAtFraction(way, part).p;
    const [dx, dy] = [at.x - on.x, at.y - on.y];
    const isFirst = Math.abs(dx) > Math.abs(dy) ? dx > 0 : dy <= 0;
    const slots = part < 0.5 ? (['b', 'bRole'] as const) : (['e', 'eRole'] as const);
    const slot = (isFirst ? slots : slots.toReversed()).find(name => ends[name] === undefined) ?? slots[0];
    ends[slot] = [ends[slot], plainTextOf({ text })].filter(Boolean).join(' ');
  }
  if (Object.keys(ends).length) line.sol = { ...line.sol, ends };
}
