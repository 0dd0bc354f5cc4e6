import { apply } from '../../../core/geometry/matrix.ts';
import { nearestFraction } from '../../../core/geometry/polyline.ts';
import { pointDistance } from '../../../core/geometry/rect.ts';
import { isAbove, type LineEnds } from '../../../core/model/end-texts.ts';
import { labelPoint, labelWay, putLabel } from '../../../core/model/label-point.ts';
import { emptyText, plainTextOf, textOf } from '../../../core/model/rich-text.ts';
import { normalAngle } from '../../../core/pages/stance.ts';
import type { Point, RichText, Shape } from '../../../core/types/index.ts';
import type { VisioImportContext } from './import-context.ts';
import { endWith, type LineMark, markOf, placeOf, signOf, sizeOf, wayInText } from './line-marks.ts';
import { membersOf } from './members.ts';
import type { PageLook } from './page-look.ts';
import { masterChain } from './raw-shape.ts';
import { type Outline, readOutlines } from './read-outlines.ts';
import { readVisioStyle, type ShapeStyle, toDegrees } from './read-style.ts';
import { readVisioText } from './read-text.ts';
import { ShapeCells } from './shape-cells.ts';
import { boxMatrix, fromOwnFrame, insideOf, type ShapePlace, type TextStance, textStance } from './shape-place.ts';

/** Puts the text of a line where the file has it, in the coordinates of what the line stands in. */
export function placeText(line: Shape, { at, angle }: TextStance): void {
  putLabel(line, at);
  const turn = normalAngle(angle);
  if (turn > 1e-4 && turn < 360 - 1e-4) line.textBlock = { x: 0, y: 0, w: 1, h: 1, angle: turn };
}

/** A member of a line that shows a text or a mark; it stands in the coordinates of what the line stands in. */
export interface LineLabel extends TextStance {
  text: RichText;
  style: Pick<ShapeStyle, 'char' | 'para' | 'block'>;
  /** Its text is the letter that looks like this. */
  mark?: LineMark;
}

/**
 * The labels of a line that is a group; nothing when a member draws something, so that the group is more than a line. Its
 * members may draw marks of a size up to `most`, and boxes around texts, unless that is 0.
 */
export function labelsOf(
  context: VisioImportContext,
  look: PageLook,
  group: ShapeCells,
  place: ShapePlace,
  most: number,
): LineLabel[] | undefined {
  const found: LineLabel[] = [];
  const { masterId } = masterChain(context.masters, group.raw, place.masterId);
  const inside: ShapePlace = { ...insideOf(group), ...(masterId !== undefined && { masterId }) };
  const M = boxMatrix(group, place);
  const turn = toDegrees(group.num('Angle'));
  for (const raw of membersOf(group)) {
    const { chain } = masterChain(context.masters, raw, masterId);
    const cells = new ShapeCells(context.res, raw, chain);
    const drawn = drawnBy(context, cells);
    if (!drawn || (drawn.length > 0 && !most)) return undefined;
    const { char, para, block } = readVisioStyle(context, raw, chain, look, true);
    const text = cells.num('HideText') ? undefined : readVisioText(context, cells, { char, para });
    const style = { char, para, block };
    const { fill, line } = drawn.length ? readVisioStyle(context, raw, chain, look) : {};
    const isFilled = fill !== undefined && fill.type !== 'none';
    const figure = drawn.length ? markOf(drawn, isFilled) : undefined;
    if (drawn.length && !(figure && (text ? !figure.isRound : sizeOf(figure) <= most))) return undefined;
    let own: LineLabel | undefined;
    if (text) {
      if (isFilled && fill.color) style.block = { ...block, background: fill.color };
      own = { text: withoutFields(text), style, ...textStance(cells, inside) };
    } else if (figure) {
      const toGroup = fromOwnFrame(cells, inside);
      const mark = { ...figure, corners: figure.corners.map(p => apply(toGroup, p)) };
      const color = (isFilled ? fill.color : line?.color) ?? char.color;
      own = {
        text: emptyText(),
        style: { ...style, char: color ? { ...char, color } : char },
        at: placeOf(mark),
        angle: 0,
        mark,
      };
    }
    const deeper = labelsOf(context, look, cells, inside, most);
    if (!deeper) return undefined;
    for (const { mark, ...label } of own ? [own, ...deeper] : deeper) {
      const at = { at: apply(M, label.at), angle: mark ? 0 : label.angle + turn };
      found.push({ ...label, ...at, ...(mark && { mark: { ...mark, corners: mark.corners.map(p => apply(M, p)) } }) });
    }
  }
  return found;
}

/** What a shape shows beside its text; nothing known of a picture. */
function drawnBy(context: VisioImportContext, cells: ShapeCells): Outline[] | undefined {
  if ([cells.raw, ...cells.chain].some(({ foreign }) => foreign)) return undefined;
  const [isFilled, isStroked] = ['FillPattern', 'LinePattern'].map(name => cells.num(name, 1) !== 0);
  return readOutlines(context, cells).filter(({ fill, stroke }) => (fill && isFilled) || (stroke && isStroked));
}

/** Fields tell of the member, which there is no more. */
const withoutFields = ({ paras }: RichText): RichText => ({
  paras: paras.map(para => ({ ...para, runs: para.runs.map(({ f: _, ...run }) => run) })),
});

/** Parts of the way from an end within which a label belongs to that end. */
const AT_END = 0.2;

/** The texts among the labels, with the marks that stand beside them; marks at the ends of the line become its ends. */
function withMarks(line: Shape, way: readonly Point[], labels: readonly LineLabel[]): LineLabel[] {
  const texts = labels.filter(({ mark }) => !mark);
  const isNamed = (label: LineLabel) => Math.abs(nearestFraction(way, label.at) - 0.5) < 0.5 - AT_END;
  for (const label of labels) {
    const { mark, at } = label;
    if (!mark || endWith(line, way, mark)) continue;
    const angle = line.textBlock?.angle ?? 0;
    const own: LineLabel[] = line.text ? [{ ...label, text: line.text, at: labelPoint(line), angle }] : [];
    const far = (other: LineLabel) => pointDistance(other.at, at);
    const [name] = [...own, ...texts.filter(isNamed)].sort((a, b) => far(a) - far(b));
    if (!name) {
      const { mark: _, ...more } = label;
      texts.push({ ...more, text: textOf(signOf(mark, 0)) });
      continue;
    }
    const sign = signOf(mark, name.angle);
    const isBefore = wayInText({ x: at.x - name.at.x, y: at.y - name.at.y }, name.angle).x < -1e-6;
    const paras = [...name.text.paras];
    const place = isBefore ? 0 : paras.length - 1;
    const { runs, ...para } = paras[place]!;
    paras[place] = { ...para, runs: isBefore ? [{ t: `${sign} ` }, ...runs] : [...runs, { t: ` ${sign}` }] };
    if (name === own[0]) line.text = { paras };
    else texts[texts.indexOf(name)] = { ...name, text: { paras } };
  }
  return texts;
}

/** Gives a line its labels: one is its text, unless it has one, and others stand at its ends. */
export function addLabels(line: Shape, labels: readonly LineLabel[]): void {
  const way = labelWay(line);
  const placed = withMarks(line, way, labels).map(label => ({ ...label, part: nearestFraction(way, label.at) }));
  const middle = placed.toSorted((a, b) => Math.abs(a.part - 0.5) - Math.abs(b.part - 0.5))[0];
  const isText = (label: (typeof placed)[number]) =>
    label === middle && !line.text && (placed.length === 1 || Math.abs(label.part - 0.5) < 0.5 - AT_END);
  const ends: LineEnds = {};
  // Those that share a place are read as they stood: from left to right.
  for (const label of placed.toSorted((a, b) => a.at.x - b.at.x)) {
    const { text, style, at, part } = label;
    if (isText(label)) {
      line.text = text;
      line.style = { ...line.style, ...style };
      placeText(line, label);
      continue;
    }
    const words = plainTextOf({ text }).trim();
    if (!words) continue;
    const isAtBegin = part < 0.5;
    const slots = isAtBegin ? (['b', 'bRole'] as const) : (['e', 'eRole'] as const);
    const isFirst = isAbove(at, isAtBegin ? [way[0]!, way[1]!] : [way.at(-1)!, way.at(-2)!]);
    const slot = (isFirst ? slots : slots.toReversed()).find(name => ends[name] === undefined) ?? slots[0];
    ends[slot] = [ends[slot], words].filter(Boolean).join(' ');
  }
  if (Object.keys(ends).length) line.sol = { ...line.sol, ends };
}
