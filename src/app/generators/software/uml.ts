/*
 * Fills the GENERATORS registry with functions that draw UML shapes: sequence fragments, boxes
 * with an icon, interfaces, states, packages and nodes. Each takes a shape with its width and
 * height, builds a list of paths in which later ones lie over earlier ones, and hands them to
 * drawing together with the rectangle for the typed text. Some add connection points or fixed
 * labels of their own. The place of a fragment's divider and the height of a package's tab are
 * worked out in exported functions, which the generators here call too, so a change to either
 * moves the drawing with it.
 */
import { PATH_KIT, SIDE_CONNECTIONS } from '../../core/presets/path-kit.ts';
import { GENERATORS } from '../../core/registries/generators.ts';
import type { Point, ResolvedPath, Segments, Shape, TextItem } from '../../core/types/index.ts';
import { drawing, textRect } from '../drawing.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** A combined fragment of a sequence diagram: its operator, and where its operands meet as a part of its height. */
    frag?: { op?: string; split?: number };
    /** How high the tab of a package gets at most, in inches. */
    tab?: number;
  }
}

const { rect, rrect, line, ellipse, P } = PATH_KIT;

const points = (...list: [x: number, y: number][]): Point[] => list.map(([x, y]) => ({ x, y }));
const closed = (...list: [x: number, y: number][]): Segments => [...line(...points(...list)), [3]];
const open = (...list: [x: number, y: number][]): ResolvedPath => P(line(...points(...list)), 'line', false);

/**
 * An operator outside this list gets no divider, as fragmentSplit then returns undefined.
 */
const SEVERAL_OPERANDS = ['alt', 'par', 'seq', 'strict'];

const operatorOf = ({ sol }: Shape) => String(sol?.frag?.op ?? 'alt');

/** Where the operands of a combined fragment meet, as a part of its height; nothing where it has only one. */
export const fragmentSplit = (shape: Shape): number | undefined =>
  SEVERAL_OPERANDS.includes(operatorOf(shape)) ? Number(shape.sol?.frag?.split ?? 0.5) || 0 : undefined;

GENERATORS.umlFrag = (shape, w, h) => {
  const op = operatorOf(shape);
  const split = fragmentSplit(shape);
  // The tab grows with the number of letters: "alt" gives 0.085 * 3 + 0.25 = 0.505, while a single
  // letter would give 0.335 and is raised to 0.45. It never gets wider than the fragment.
  const tabW = Math.min(w, Math.max(0.45, 0.085 * op.length + 0.25));
  const tabH = Math.min(h, 0.26);
  // The bevel can't exceed the tab's height, or the right edge of a very low tab would run upwards
  // past its top.
  const cut = Math.min(0.08, tabH);
  const paths = [
    // One looks through it, and takes hold of it in its middle.
    P(rect(0, 0, w, h), 'none'),
    P(closed([0, 0], [tabW, 0], [tabW, tabH - cut], [tabW - cut, tabH], [0, tabH]), 'white'),
  ];
  // The test is against undefined because 0 is a valid split, which puts the line on the top edge.
  if (split !== undefined) paths.push({ ...open([0, h * split], [w, h * split]), dash: 2 });
  const label: TextItem = {
    x: 0.04,
    y: 0,
    w: tabW - 0.08,
    h: tabH,
    text: op,
    size: 9,
    bold: true,
    align: 'left',
    color: '@dk1',
  };
  const text = textRect(0.08, tabH + 0.02, Math.max(tabW + 0.1, 0.7 * w), tabH + 0.32);
  return drawing(paths, text, undefined, [label]);
};

/**
 * The two lugs come after the body and start 0.05 to its left, so they cover its left edge.
 */
function componentIcon(x: number, y: number): ResolvedPath[] {
  return [
    P(rect(x + 0.05, y, 0.18, 0.15), 'white'),
    P([...rect(x, y + 0.025, 0.1, 0.035), ...rect(x, y + 0.09, 0.1, 0.035)], 'white'),
  ];
}

function documentIcon(x: number, y: number): ResolvedPath[] {
  const [left, right, bottom] = [x + 0.05, x + 0.22, y + 0.2];
  return [
    P(closed([left, y], [right - 0.05, y], [right, y + 0.05], [right, bottom], [left, bottom]), 'white'),
    open([right - 0.05, y], [right - 0.05, y + 0.05], [right, y + 0.05]),
  ];
}

GENERATORS.umlBoxIcon = (_shape, w, h, { icon }) => {
  const drawIcon = !icon || icon === 'component' ? componentIcon : documentIcon;
  // The icon starts 0.3 from the right edge and the text ends 0.02 before it, so the two don't
  // meet.
  return drawing([P(rect(0, 0, w, h)), ...drawIcon(w - 0.3, 0.08)], textRect(0.05, 0, w - 0.32, h));
};

GENERATORS.umlInterface = (_shape, w, h, { kind }) => {
  const isAssembly = kind === 'assembly';
  const hasSocket = isAssembly || kind === 'required';
  const r = Math.min(h / 2, 0.11);
  const y = h / 2;
  // In an assembly the ball moves left, which leaves 0.6 * r between its right side and the edge
  // for the second stem.
  const ball = isAssembly ? w - 1.6 * r : w - r;
  const paths: ResolvedPath[] = [];
  let end = ball - r;
  if (hasSocket) {
    const c = 1.55 * r;
    const x = isAssembly ? ball : w;
    // The middle of a cubic curve lies 0.75 of the way to its control points, hence the 0.75 in
    // the stem's end. With r = 0.11, c is 0.1705 and the back of the socket lies about 0.173 left
    // of x.
    const socket: Segments = [
      [0, x, y - c],
      [2, x - 1.35 * c, y - c, x - 1.35 * c, y + c, x, y + c],
    ];
    // The stem ends at the back of the socket.
    end = x - 0.75 * 1.35 * c;
    paths.push(P(socket, 'line', false));
  }
  // The stem's end is known only after the socket is placed, yet the stem has to be first in the
  // list so that the rest lies over it.
  paths.unshift(open([0, y], [end, y]));
  if (kind !== 'required') paths.push(P(ellipse(ball, y, r, r), 'white'));
  if (isAssembly) paths.push(open([ball + r, y], [w, y]));
  const ends = [
    { x: 0, y: 0.5, dir: { x: -1, y: 0 } },
    { x: 1, y: 0.5, dir: { x: 1, y: 0 } },
  ];
  return drawing(paths, textRect(0, h, w, h + 0.25), ends);
};

const corner = (w: number, h: number) => Math.min(0.15, w / 4, h / 4);

GENERATORS.umlState = ({ text }, w, h) => {
  const paths = [P(rrect(0, 0, w, h, corner(w, h)))];
  // The line sets off the first paragraph as a heading; with one paragraph or no text there is
  // nothing to separate.
  if ((text?.paras.length ?? 0) > 1) paths.push(open([0, 0.3], [w, 0.3]));
  return drawing(paths, textRect(0, 0.02, w, h));
};

GENERATORS.umlComposite = (_shape, w, h) => {
  const paths = [P(rrect(0, 0, w, h, corner(w, h)), 'lighter'), open([0, 0.32], [w, 0.32])];
  return drawing(paths, textRect(0.05, 0, w - 0.05, 0.32));
};

/** The height of a package's tab. */
export const packageTab = ({ sol }: Pick<Shape, 'sol'>, h: number): number =>
  Math.min(h / 8, Number(sol?.tab) || h / 8);

/** The name of a package stands in it, but in its tab as long as it shows what it holds. */
GENERATORS.umlPackage = (shape, w, h) => {
  // Without a usable setting the tab takes an eighth of the height, and a setting can only make it
  // lower: at h = 2 a tab of 0.2 stays 0.2, at h = 1 it becomes 0.125.
  const tab = packageTab(shape, h);
  const paths = [P(rect(0, 0, 0.4 * w, tab)), P(rect(0, tab, w, h - tab))];
  // Points on the top edge move down to the top of the body, since the tab covers just the left
  // 40% of the width. They are copied, so the shared preset stays as it is, and a height of 0 is
  // caught before the division.
  const cxn = SIDE_CONNECTIONS.map(point => (point.y === 0 ? { ...point, y: h ? tab / h : 0 } : point));
  if (!shape.cont?.members.length) return drawing(paths, textRect(0, tab, w, h), cxn);
  return { ...drawing(paths, textRect(0, 0, 0.4 * w, tab), cxn), textRoom: { l: 0, r: w } };
};

GENERATORS.umlNode = (_shape, w, h) => {
  // The depth shrinks with small nodes: 1 by 2 gives 0.12, 2 by 2 stops at 0.18. The three faces
  // share their edges, so d has to be the same in each.
  const d = Math.min(0.18, 0.12 * w, 0.12 * h);
  const paths = [
    P(rect(0, d, w - d, h - d)),
    P(closed([0, d], [d, 0], [w, 0], [w - d, d]), 'light'),
    P(closed([w - d, d], [w, 0], [w, h - d], [w - d, h]), 'dark'),
  ];
  return drawing(paths, textRect(0.05, d + 0.04, w - d - 0.05, h));
};
