/*
 * Holds the table of topic symbols and draws them, above topics and as rows in legends. Shapes
 * store only ids in `sol.marks`; marksOf looks these up in the table, and both the drawing and the
 * reported reach go through it, so they agree on how many symbols there are. usedSymbols gathers
 * what the topics of a page have, which is what a legend is to list. Pictures are drawn on a grid
 * of 16 units and scaled where they are placed.
 */
import type { ComponentChildren } from 'preact';
import { renderExtensions } from '../../core/registries/hooks.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { isTopic } from './topics.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** Symbols on a brainstorming topic, and those that a legend explains. */
    marks?: string[];
  }
}

const FONT = 'Segoe UI, Calibri, sans-serif';

/** A coloured disc with a digit, on a grid of 16 units. */
const symbolBadge = (digit: string, color: string) => (
  <>
    <circle cx={8} cy={8} r={7} fill={color} />
    <text x={8} y={11.4} text-anchor="middle" font-size={9.5} font-weight="bold" font-family={FONT} fill="#fff">
      {digit}
    </text>
  </>
);

const disc = (color: string, inner: ComponentChildren) => (
  <>
    <circle cx={8} cy={8} r={7} fill={color} />
    {inner}
  </>
);

const stroke = (d: string, color: string, width = 1.8) => (
  <path d={d} fill="none" stroke={color} stroke-width={width} stroke-linecap="round" stroke-linejoin="round" />
);

const dot = (x: number, y: number, color: string) => <circle cx={x} cy={y} r={1.1} fill={color} />;

const TICK = 'M4.6 8.3 7 10.7 11.5 5.6';

export interface TopicSymbol {
  id: string;
  name: string;
  /** On a grid of 16 units. */
  picture: ComponentChildren;
}

/**
 * The order here is the order in which usedSymbols lists them. The ids are what shapes store: a
 * mark whose id is no longer here is silently left out.
 */
export const TOPIC_SYMBOLS: readonly TopicSymbol[] = [
  { id: 'priority1', name: 'Priority 1', picture: symbolBadge('1', '#d64541') },
  { id: 'priority2', name: 'Priority 2', picture: symbolBadge('2', '#e8902a') },
  { id: 'priority3', name: 'Priority 3', picture: symbolBadge('3', '#3a7bd5') },
  {
    id: 'question',
    name: 'Question',
    picture: disc(
      '#7b5cc4',
      <>
        {stroke('M5.9 6.2C5.9 3.6 10.2 3.7 10.2 6.3 10.2 8 8 7.9 8 9.6', '#fff', 1.6)}
        {dot(8, 12, '#fff')}
      </>,
    ),
  },
  {
    id: 'idea',
    name: 'Idea',
    picture: (
      <>
        <path
          d="M8 1.2a4.8 4.8 0 0 0-2.6 8.8c.5.4.7.8.7 1.4h3.8c0-.6.2-1 .7-1.4A4.8 4.8 0 0 0 8 1.2Z"
          fill="#f4c430"
          stroke="#9a7a10"
          stroke-width={0.9}
        />
        {stroke('M6.3 13.1H9.7M7 14.8H9', '#9a7a10', 1.1)}
      </>
    ),
  },
  {
    id: 'important',
    name: 'Important',
    picture: disc(
      '#d64541',
      <>
        {stroke('M8 3.9V8.8', '#fff', 2)}
        {dot(8, 11.8, '#fff')}
      </>,
    ),
  },
  {
    id: 'action',
    name: 'Action item',
    picture: (
      <>
        <rect x={1.6} y={1.6} width={12.8} height={12.8} rx={2.4} fill="#fff" stroke="#2e7d32" stroke-width={1.4} />
        {stroke(TICK, '#2e7d32')}
      </>
    ),
  },
  { id: 'done', name: 'Done', picture: disc('#2e7d32', stroke(TICK, '#fff')) },
  {
    id: 'note',
    name: 'Note',
    picture: (
      <>
        <path d="M2.8 1.5H10l3.2 3.2v9.8H2.8Z" fill="#fff8c4" stroke="#8a7a2a" stroke-width={0.9} />
        {stroke('M10 1.5v3.2h3.2M5 7.2h6M5 9.4h6M5 11.6h4', '#8a7a2a', 0.9)}
      </>
    ),
  },
  {
    id: 'flag',
    name: 'Flag',
    picture: (
      <>
        <path d="M4 2.2c3-1.6 5 1.4 9 0v6.2c-4 1.4-6-1.6-9 0Z" fill="#e04b3a" />
        {stroke('M4 1.6V14.6', '#444', 1.4)}
      </>
    ),
  },
  {
    id: 'star',
    name: 'Star',
    picture: (
      <path
        d="M8 1.2 10.1 5.7 15 6.3 11.4 9.7 12.3 14.6 8 12.2 3.7 14.6 4.6 9.7 1 6.3 5.9 5.7Z"
        fill="#f2b632"
        stroke="#9a6b00"
        stroke-width={0.8}
        stroke-linejoin="round"
      />
    ),
  },
  {
    id: 'risk',
    name: 'Risk',
    picture: (
      <>
        <path d="M8 1.6 15 14.2H1Z" fill="#f2b632" stroke="#f2b632" stroke-width={1} stroke-linejoin="round" />
        {stroke('M8 6.2V9.8', '#222', 1.6)}
        {dot(8, 12.2, '#222')}
      </>
    ),
  },
];

/** The symbols of a topic or legend that there are. */
export function marksOf({ sol }: Shape): TopicSymbol[] {
  const marks: unknown = sol?.marks;
  // Ids without an entry in the table drop out, as flatMap adds nothing for an empty list. The
  // rest keep the order of the shape, not that of the table.
  return Array.isArray(marks) ? marks.flatMap(id => TOPIC_SYMBOLS.find(symbol => symbol.id === id) ?? []) : [];
}

/**
 * Kept by the `shapes` object itself, so a result holds only as long as that object isn't changed
 * in place. Pass a plain page, not a draft.
 */
const used = new WeakMap<Page['shapes'], readonly TopicSymbol[]>();

/** The symbols that topics anywhere on a plain page have, in the order of their table. */
export function usedSymbols({ shapes }: Page): readonly TopicSymbol[] {
  let found = used.get(shapes);
  if (!found) {
    const ids = new Set<string>();
    for (const id in shapes) {
      const shape = shapes[id]!;
      // Legends have marks as well and must not count, or a symbol would stay listed because the
      // legend itself still names it.
      if (shape.sol?.marks && isTopic(shape)) for (const symbol of marksOf(shape)) ids.add(symbol.id);
    }
    found = TOPIC_SYMBOLS.filter(({ id }) => ids.has(id));
    used.set(shapes, found);
  }
  return found;
}

/**
 * Brings the 16-unit grid to `size`: at 0.18 each unit becomes 0.01125.
 */
const symbolAt = ({ id, picture }: TopicSymbol, x: number, y: number, size: number) => (
  <g key={id} transform={`translate(${x} ${y}) scale(${size / 16})`}>
    {picture}
  </g>
);

const MARK = 0.17;
/**
 * Wider than a mark, which leaves a gap of 0.03 between neighbours.
 */
const MARK_STEP = 0.2;

/**
 * The rows begin at 0.42 and are 0.26 apart, so the third is at 0.94. fitLegend works out the
 * height from the same numbers; change them together. The hint for an empty legend stands on the
 * baseline of the first row.
 */
function legend(shape: Shape): ComponentChildren {
  const symbols = marksOf(shape);
  if (symbols.length === 0) {
    return (
      <text x={0.12} y={0.56} font-size={0.11} font-family={FONT} fill="#777">
        No symbols used yet
      </text>
    );
  }
  return symbols.map((symbol, i) => (
    <>
      {symbolAt(symbol, 0.12, 0.42 + 0.26 * i, 0.18)}
      <text x={0.38} y={0.56 + 0.26 * i} font-size={0.12} font-family={FONT} fill="#222">
        {symbol.name}
      </text>
    </>
  ));
}

/** Topics show their symbols above them, legends all that the page uses. */
renderExtensions.more.push((_doc, _page, shape) => {
  // Legends come first because they also have marks, but show them as named rows inside the shape
  // and show the hint even without any.
  if (shape.sol?.bsLegend) return legend(shape);
  if (!shape.sol?.marks || !isTopic(shape)) return null;
  return marksOf(shape).map((symbol, i) => symbolAt(symbol, 0.02 + MARK_STEP * i, -0.2, MARK));
});

// The box that the symbols take up above the top edge, outside the shape's own frame. Three
// symbols give a width of 0.62, while the last one ends at 0.59; from -0.22 to -0.02 it also
// covers their height, -0.2 to -0.03.
renderExtensions.reach.push((_doc, _page, shape) => {
  const count = shape.sol?.marks && isTopic(shape) ? marksOf(shape).length : 0;
  return count > 0 ? { x: 0, y: -0.22, w: 0.02 + MARK_STEP * count, h: 0.2 } : undefined;
});
