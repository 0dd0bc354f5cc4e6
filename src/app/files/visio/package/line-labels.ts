import { apply } from '../../../core/geometry/matrix.ts';
import { nearestFraction, pointAtFraction } from '../../../core/geometry/polyline.ts';
import { labelWay, putLabel } from '../../../core/model/label-point.ts';
import { plainTextOf } from '../../../core/model/rich-text.ts';
import { normalAngle } from '../../../core/pages/stance.ts';
import type { RichText, Shape } from '../../../core/types/index.ts';
import type { LineEnds } from '../../../render/end-labels.tsx';
import type { VisioImportContext } from './import-context.ts';
import { membersOf } from './members.ts';
import type { PageLook } from './page-look.ts';
import { masterChain } from './raw-shape.ts';
import { readOutlines } from './read-outlines.ts';
import { readVisioStyle, type ShapeStyle, toDegrees } from './read-style.ts';
import { readVisioText } from './read-text.ts';
import { ShapeCells } from './shape-cells.ts';
import { boxMatrix, insideOf, type ShapePlace, type TextStance, textStance } from './shape-place.ts';

/** Puts the text of a line where the file has it, in the coordinates of what the line stands in. */
export function placeText(line: Shape, { at, angle }: TextStance): void {
  putLabel(line, at);
  const turn = normalAngle(angle);
  if (turn > 1e-4 && turn < 360 - 1e-4) line.textBlock = { x: 0, y: 0, w: 1, h: 1, angle: turn };
}

/** A member of a line that only shows a text; it stands in the coordinates of what the line stands in. */
export interface LineLabel extends TextStance {
  text: RichText;
  style: Pick<ShapeStyle, 'char' | 'para' | 'block'>;
}

/** The labels of a line that is a group; nothing when a member draws something, so that the group is more than a line. */
export function labelsOf(
  context: VisioImportContext,
  look: PageLook,
  group: ShapeCells,
  place: ShapePlace,
): LineLabel[] | undefined {
  const found: LineLabel[] = [];
  const { masterId } = masterChain(context.masters, group.raw, place.masterId);
  const inside: ShapePlace = { ...insideOf(group), ...(masterId !== undefined && { masterId }) };
  const M = boxMatrix(group, place);
  const turn = toDegrees(group.num('Angle'));
  for (const raw of membersOf(group)) {
    const { chain } = masterChain(context.masters, raw, masterId);
    const cells = new ShapeCells(context.res, raw, chain);
    if (draws(context, cells)) return undefined;
    const { char, para, block } = readVisioStyle(context, raw, chain, look, true);
    const text = cells.num('HideText') ? undefined : readVisioText(context, cells, { char, para });
    const own = text && { text: withoutFields(text), style: { char, para, block }, ...textStance(cells, inside) };
    const deeper = labelsOf(context, look, cells, inside);
    if (!deeper) return undefined;
    for (const label of own ? [own, ...deeper] : deeper) {
      found.push({ ...label, at: apply(M, label.at), angle: label.angle + turn });
    }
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
const AT_END = 0.2;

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
      placeText(line, label);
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
