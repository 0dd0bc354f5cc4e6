import { apply, applyToVector } from '../../core/geometry/matrix.ts';
import type { CharStyle, Matrix, Shape, TextPara } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { offsetOf, type SvgRun, type SvgText } from './read-svg-text.ts';

/** A small run above or below the others has their size, and is known by its position. */
type Run = SvgRun & Pick<CharStyle, 'pos'>;

/** One line of a text, which may consist of several runs; places count from the first line of its block. */
interface Line {
  runs: Run[];
  left: number;
  right: number;
  down: number;
  size: number;
}

type Align = 'left' | 'center' | 'right';

/** Lines that become one shape: they stand below each other, and in line on one side or in the middle. */
interface Block {
  first: SvgRun;
  lines: Line[];
  aligns: Align[];
}

/** Parts of the font size: a gap between words, one between columns, and how far lines of one text lie apart. */
const WORD_GAP = 0.2;
const COLUMN_GAP = 2;
const LINE_GAP = [0.6, 2.5] as const;
/** The smallest extent in inches. */
const LEAST = 0.1;
/** How much of the font size lies above the baseline, and how far apart lines usually are. */
const ASCENT = 0.8;
const USUAL_SPACING = 1.2;

const GENERIC: Record<string, string> = {
  'sans-serif': 'Arial',
  'system-ui': 'Arial',
  serif: 'Times New Roman',
  monospace: 'Courier New',
};

/** A text of an SVG drawing as shapes that stand where it does, each with its lines as paragraphs. */
export function textShapes(text: SvgText, matrix: Matrix): Omit<Shape, 'id'>[] {
  return blocksOf(text).map(block => shapeOf(block, matrix));
}

function blocksOf({ runs, anchor }: SvgText): Block[] {
  const preferred: Align = anchor === 'middle' ? 'center' : anchor === 'end' ? 'right' : 'left';
  const all: Align[] = [preferred, 'left', 'center', 'right'];
  const blocks: Block[] = [];
  for (const run of runs) {
    if (!run.text || !run.color) continue;
    const block = blocks.at(-1);
    const line = block?.lines.at(-1);
    if (block && line && run.turn === block.first.turn) {
      const { along, down } = offsetOf(block.first, run, run.turn);
      const gap = along - line.right;
      if (Math.abs(down - line.down) < 0.5 * line.size) {
        if (gap > -0.5 * run.size && gap < COLUMN_GAP * run.size) {
          const last = line.runs.at(-1)!;
          const isApart = gap > WORD_GAP * run.size && !/\s$/.test(last.text) && !/^\s/.test(run.text);
          const isSmall = run.size < 0.9 * line.size && Math.abs(down - line.down) > 0.1 * line.size;
          line.runs.push({
            ...run,
            ...(isApart && { text: ` ${run.text}` }),
            ...(isSmall && { pos: down < line.down ? 'super' : 'sub', size: line.size }),
          });
          line.right = along + run.end;
          line.size = Math.max(line.size, run.size);
          continue;
        }
      } else if (down > line.down + LINE_GAP[0] * run.size && down < line.down + LINE_GAP[1] * run.size) {
        const next = { runs: [run], left: along, right: along + run.end, down, size: run.size };
        block.lines.push(next);
        continue;
      }
    }
    if (!run.text.trim()) continue;
    blocks.push({
      first: run,
      aligns: all,
      lines: [{ runs: [run], left: 0, right: run.end, down: 0, size: run.size }],
    });
  }
  return blocks.flatMap(inLine);
}

/** Parts a block where its lines are no longer in line: in one shape they could not stay where they are. */
function inLine({ lines, aligns: all }: Block): Block[] {
  const blocks: Block[] = [];
  for (const line of lines) {
    const block = blocks.at(-1);
    const first = block?.lines[0];
    const aligns = block?.aligns.filter(
      align => Math.abs(edgeOf(line, align) - edgeOf(first!, align)) < 0.3 * line.size,
    );
    if (block && aligns?.length) {
      block.lines.push(line);
      block.aligns = aligns;
    } else blocks.push({ first: line.runs[0]!, lines: [line], aligns: all });
  }
  return blocks;
}

const edgeOf = ({ left, right }: Line, align: Align): number =>
  align === 'left' ? left : align === 'right' ? right : (left + right) / 2;

function shapeOf({ first, lines, aligns }: Block, matrix: Matrix): Omit<Shape, 'id'> {
  const align = aligns[0]!;
  const { size } = lines[0]!;
  const radians = (first.turn * Math.PI) / 180;
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)];
  const ahead = applyToVector(matrix, { x: cos, y: sin });
  const across = Math.hypot(ahead.x, ahead.y) || 1e-9;
  const down = Math.abs(matrix[0] * matrix[3] - matrix[1] * matrix[2]) / across;

  const origin = lines[0]!;
  const between = lines.length > 1 ? (lines.at(-1)!.down - origin.down) / (lines.length - 1) / size : USUAL_SPACING;
  const spacing = rounded(between, 3);
  // A little wider than the text, away from the side that its lines begin at.
  const [left, right] = [Math.min(...lines.map(line => line.left)), Math.max(...lines.map(line => line.right))];
  const width = Math.max((right - left) * 1.08, LEAST / across);
  const height = lines.length * spacing * size;
  const start = align === 'left' ? left : align === 'right' ? right - width : (left + right - width) / 2;
  const top = -(ASCENT + (spacing - 1) / 2) * size;
  const middle = { along: start - origin.left + width / 2, down: top + height / 2 };
  const pin = apply(matrix, {
    x: first.x + middle.along * cos - middle.down * sin,
    y: first.y + middle.along * sin + middle.down * cos,
  });

  // Letters can't be squeezed: narrow ones are smaller, or their text would leave its place.
  const grown = Math.min(down, 1.1 * across);
  const char = charOf(first, grown);
  const angle = rounded((-Math.atan2(ahead.y, ahead.x) * 180) / Math.PI, 3);
  return {
    kind: 'shape',
    name: 'Text',
    x: pin.x,
    y: pin.y,
    w: width * across,
    h: Math.max(LEAST, height * down),
    ...(angle && { angle: (angle + 360) % 360 }),
    geom: { t: 'preset', p: 'rect' },
    text: { paras: lines.map(({ runs }): TextPara => ({ runs: runs.map(run => runOf(run, char, grown)) })) },
    beh: { isTextBox: true, textAutoWidth: true },
    style: {
      fill: { type: 'none' },
      line: { pattern: 0 },
      char,
      para: { align, ...(lines.length > 1 && { lineSpacing: spacing }) },
      block: { marginL: 0, marginR: 0, marginT: 0, marginB: 0, vAlign: 'middle' },
    },
  };
}

function charOf({ font, size, bold, italic, underline, strike, spacing, color, pos }: Run, scale: number): CharStyle {
  const alpha = color?.alpha ?? 1;
  return {
    font: GENERIC[font] ?? font,
    size: Math.max(1, rounded(size * scale * 72, 1)),
    color: color?.hex ?? '#000000',
    ...(bold && { bold }),
    ...(italic && { italic }),
    ...(underline && { underline }),
    ...(strike && { strike }),
    ...(spacing && { spacing: rounded(spacing * scale * 72, 2) }),
    ...(pos && { pos }),
    ...(alpha < 0.999 && { transparency: rounded(1 - alpha, 3) }),
  };
}

const PLAIN: CharStyle = { bold: false, italic: false, underline: false, strike: false, spacing: 0, transparency: 0 };

/** A run says only what sets it apart from the shape's own style. */
function runOf(run: Run, base: CharStyle, scale: number): TextPara['runs'][number] {
  const own: CharStyle = { ...PLAIN, ...charOf(run, scale) };
  const differs = Object.entries(own).filter(
    ([key, value]) => (base[key as keyof CharStyle] ?? PLAIN[key as keyof CharStyle]) !== value,
  );
  return differs.length ? { t: run.text, s: Object.fromEntries(differs) } : { t: run.text };
}
