/*
 * Draws a cause-and-effect diagram as one shape: a spine leads to a head with the effect, and
 * slanting bones carry the categories, with their causes on ribs. `drawFishbone` works in the
 * width and height that `magnify` hands it, so its fixed measures belong to that size and not
 * directly to the shape's. Positions follow from the spine outwards: foot, top, ribs, then the
 * room for each text.
 */
import { PATH_KIT } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Point, ResolvedPath, Shape, TextItem } from '../../core/types/index.ts';
import { fillPath } from '../colored-paths.ts';
import { captioned } from '../drawing.ts';
import { letterScale } from '../letter-scale.ts';
import { magnify } from '../magnified.ts';
import { inOneLine } from '../text-width.ts';
import { themeParagraph } from './themed-text.ts';

export interface Fishbone {
  effect: string;
  categories: { name: string; causes: string[] }[];
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A cause-and-effect diagram that is one shape. */
    fishbone?: Fishbone;
  }
}

const { rect, line, P } = PATH_KIT;

const stroke = (from: Point, to: Point, weight: number): ResolvedPath => ({
  ...P(line(from, to), 'line', false),
  strokeW: weight,
});

const LABEL_H = 0.32;
/** How far a bone goes to the side on an inch of its height. */
const LEAN = 0.55;
/** Of the letters of causes, in points. */
const LEAST_SIZE = 5;

GENERATORS.fishbone = (shape, w, h) => {
  const { paths, items } = magnify((w, h) => drawFishbone(shape, w, h), letterScale(shape, 12), w, h, 2.5);
  return captioned(paths, w, h, [], items);
};

function drawFishbone({ sol, style }: Shape, w: number, h: number) {
  // Without data there remain the spine and a head that reads `Effect`.
  const { effect = '', categories = [] } = sol?.fishbone ?? {};
  const head = { w: Math.min(1.8, 0.22 * w), h: Math.min(1, 0.3 * h) };
  const middle = h / 2;
  const [start, end] = [0.15, w - head.w - 0.1];
  const tip = [
    { x: end - 0.02, y: middle - 0.09 },
    { x: end + 0.1, y: middle },
    { x: end - 0.02, y: middle + 0.09 },
  ];
  const paths: ResolvedPath[] = [
    P(rect(w - head.w, middle - head.h / 2, head.w, head.h)),
    stroke({ x: start, y: middle }, { x: end, y: middle }, 2.5),
    fillPath([...line(...tip), [3]], style?.line?.color ?? '@dk1'),
  ];
  const items: TextItem[] = [
    themeParagraph(w - head.w + 0.05, middle - head.h / 2, head.w - 0.1, head.h, effect || 'Effect', 11, {
      bold: true,
    }),
  ];

  /** Every second bone stands below the spine. */
  const pitch = (end - start - 0.3) / Math.max(1, Math.ceil(categories.length / 2));
  // Beyond the top of a bone its label takes 0.32, which leaves 0.13 to the edge of the shape.
  const rise = Math.max(0, middle - 0.45);
  categories.forEach(({ name, causes }, j) => {
    const side = j % 2 ? 1 : -1;
    // Categories 0 and 1 share a foot at 0.85 of a pitch, 2 and 3 one at 1.85; the last pair thus
    // meets the spine 0.15 of a pitch before its end.
    const foot = { x: start + 0.3 + pitch * (Math.floor(j / 2) + 0.85), y: middle };
    const top = { x: foot.x - LEAN * rise, y: middle + side * rise };
    const labelW = Math.min(0.9 * pitch, 1.4);
    // The label touches the bone with its inner edge, so above the spine it starts a full height
    // higher.
    const labelY = side < 0 ? top.y - LABEL_H : top.y;
    paths.push(stroke(top, foot, 1.5), P(rect(top.x - labelW / 2, labelY, labelW, LABEL_H)));
    items.push(themeParagraph(top.x - labelW / 2, labelY, labelW, LABEL_H, name ?? '', 9, { bold: true }));
    const rib = Math.min(0.85 * pitch, 1.6);
    // The ribs part a bone into one piece more than there are causes: with a rise of 1.2 and five
    // causes each text has 0.2.
    const room = Math.min(0.3, rise / ((causes ?? []).length + 1));
    (causes ?? []).forEach((cause, c) => {
      const t = (c + 1) / (causes.length + 1);
      const x = top.x + t * (foot.x - top.x);
      const y = top.y + t * (foot.y - top.y);
      // A rib that would reach past the left edge is shortened, and its text gets less width.
      const left = Math.max(0, x - rib);
      paths.push(stroke({ x: left, y }, { x, y }, 0.75));
      // Above the spine the bone leans over what is written.
      items.push(causeText(cause, left, y, x - left - (side < 0 ? LEAN * room : 0), room));
    });
  });
  return { paths, items };
}

/** A cause above its rib, in two lines where it is long; what is longer still is cut off, and never too small to read. */
function causeText(cause: string, x: number, y: number, w: number, room: number): TextItem {
  const h = Math.max(0.15, room);
  const item = themeParagraph(x, y - h, w, h, cause, 7, { align: 'left', vAlign: 'bottom' });
  if (item.size! >= LEAST_SIZE) return item;
  // A line takes 1.2 times its size, which is size / 60 in inches: a height of 0.3 holds three
  // lines of 5 points.
  const lines = Math.max(1, Math.floor((60 * h) / LEAST_SIZE));
  // The text is cut as if all lines were one, less 15 percent, because lines that break between
  // words are seldom full.
  return { ...item, text: inOneLine(cause, LEAST_SIZE, 0.85 * lines * w), size: LEAST_SIZE };
}
