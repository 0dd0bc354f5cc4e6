/*
 * Turns one data value into a drawn label. `textItem` picks the wording, fits it into the room
 * there is and works out the box, then hands back these sizes with a `draw` function. The
 * measuring is done up front, and `draw` builds its nodes from the same figures when it is called,
 * so the reported size and the picture agree. `background` supplies what lies behind the letters
 * and, for some styles, another ink. Lengths are in inches, and stroke widths given in points are
 * converted.
 */
import type { VNode } from 'preact';
import { resolveColor } from '../../core/theme/color.ts';
import type { ResolvedTheme } from '../../core/types/index.ts';
import { luminance } from '../../lib/color.ts';
import { round5 } from '../../render/round.ts';
import type { DrawnItem, ItemContext } from './item.ts';
import { FAMILY, fitted, LETTERS, squeezed, widthOf } from './letters.ts';
import { IN_PER_PT } from './styles.ts';

/**
 * The widest box a text may have, margins included; less room than this also switches `textItem`
 * from one line to squeezing.
 */
const WIDEST = 2.8;
/** Room at both ends of a text together. */
const MARGINS = 0.14;
/**
 * Added to the height in `advance`, but not part of the box itself.
 */
const GAP = 0.03;
/** From one line to the next, in parts of the letters' size. */
const LINE = 1.2;

/**
 * Styles that aren't listed, heading3 among them, fall back to LETTERS.
 */
const SIZES: Record<string, number> = { heading1: LETTERS * 1.5, heading2: LETTERS * 1.25 };

/** A value as a text, with the name of its field where that is wanted. */
export function textItem({ item, shown, caption, theme, room: most = WIDEST }: ItemContext): DrawnItem {
  const { style = 'callout' } = item;
  const isHeading = style.startsWith('heading');
  const hasLabel = item.label !== false;
  const usual = SIZES[style] ?? LETTERS;
  // The margins come off first, since `width` adds them again: at full width 2.8 - 0.14 leaves
  // 2.66 for the letters.
  const room = Math.min(WIDEST, most) - MARGINS;
  // Headings carry the field's name as a small title above the value, so it must not be repeated
  // in the text.
  const alone = style === 'valueOnly' || isHeading || !hasLabel;
  const text = alone ? shown : `${caption}: ${shown}`;
  const { lines, size, inPieces } =
    most < WIDEST
      ? squeezed(text, room, usual, isHeading, item.wraps)
      : { lines: [fitted(text, room, usual, isHeading)], size: usual, inPieces: false };
  const title = isHeading && hasLabel ? fitted(caption, room, LETTERS) : undefined;
  const width =
    Math.max(...lines.map(line => widthOf(line, size, isHeading)), title ? widthOf(title, LETTERS) : 0) + MARGINS;
  const w = round5(width);
  // What the lines after the first add to the height; 0 for a single line.
  const more = (lines.length - 1) * LINE * size;
  const h = round5(size * 1.7 + more + (title ? LETTERS * 1.4 : 0));
  const draw = () => {
    const { nodes, ink = '#222222' } = background(style, w, h, theme);
    const centered = style === 'circle';
    const x = centered ? w / 2 : style === 'accentBar' ? 0.08 : 0.05;
    // Baseline of the first line. Without a title it comes to 1.2 sizes from the top, however many
    // lines there are: for two, h is 2.9 sizes, so (2.9 + 1.2) / 2 + 0.35 - 1.2 = 1.2. With a
    // title the last line is placed 0.45 sizes above the bottom instead.
    const y = (title ? h - 0.45 * size : (h + more) / 2 + size * 0.35) - more;
    return [
      ...nodes,
      title ? (
        <text
          key="title"
          x={0.05}
          y={round5(LETTERS * 1.05)}
          font-size={round5(LETTERS)}
          font-family={FAMILY}
          fill="#666666"
        >
          {title}
        </text>
      ) : null,
      ...lines.map((line, i) => (
        <text
          key={`line ${i}`}
          x={round5(x)}
          y={round5(y + i * LINE * size)}
          font-size={round5(size)}
          font-family={FAMILY}
          font-weight={isHeading ? 'bold' : undefined}
          text-anchor={centered ? 'middle' : undefined}
          fill={ink}
        >
          {line}
        </text>
      )),
    ];
  };
  // How far the drawing reaches outside w and h. The figures must match the tail in `bubble`,
  // which ends at 1.45 h, and the shadow's offset of 0.03.
  const beyond = { bubble: { h: h * 0.45 }, shadow: { w: 0.03, h: 0.03 } }[style];
  return { w, h, advance: h + GAP, style, draw, ...(beyond && { beyond }), ...(inPieces && { inPieces }) };
}

/** White where it can be read on the theme's colour. */
const lightInk = (color: string) => (luminance(color) > 0.5 ? '#222222' : '#ffffff');

/** What stands behind a text, and the text's colour where it isn't the usual one. */
function background(style: string, w: number, h: number, theme: ResolvedTheme): { nodes: VNode[]; ink?: string } {
  const accent = resolveColor('@var', theme);
  const frame = { stroke: resolveColor('@dk1+50', theme), 'stroke-width': round5(0.6 * IN_PER_PT) };
  const rect = (more: Record<string, unknown>) => <rect key="back" width={w} height={h} {...more} />;
  const line = (d: string, stroke: string, points: number) => (
    <path key="line" d={d} fill="none" stroke={stroke} stroke-width={round5(points * IN_PER_PT)} />
  );
  const white = { fill: '#ffffff', ...frame };
  switch (style) {
    case 'plain':
    case 'valueOnly':
      return { nodes: [] };
    case 'banner':
      return { nodes: [rect({ rx: 0.03, fill: accent })], ink: lightInk(accent) };
    case 'heading1':
    case 'heading2':
    case 'heading3':
      return { nodes: [line(`M0 ${h}H${w}`, accent, style === 'heading1' ? 2 : 1.2)] };
    case 'box':
      return { nodes: [rect(white)] };
    case 'round':
      return { nodes: [rect({ ...white, rx: round5(h * 0.3) })] };
    case 'pill':
      return { nodes: [rect({ rx: round5(h / 2), fill: accent })], ink: lightInk(accent) };
    case 'tag': {
      // The right end is a point half as long as the tag is high: with w = 1 and h = 0.2 the edges
      // turn at 0.9 and meet at (1, 0.1).
      const d = `M0 0H${round5(w - h / 2)}L${w} ${round5(h / 2)}L${round5(w - h / 2)} ${h}H0Z`;
      return {
        nodes: [<path key="back" d={d} fill="#fff6d6" stroke="#c9a227" stroke-width={frame['stroke-width']} />],
      };
    }
    case 'underline':
      return { nodes: [line(`M0 ${h}H${w}`, frame.stroke, 0.8)] };
    case 'overline':
      return { nodes: [line(`M0 0H${w}`, frame.stroke, 0.8)] };
    case 'bubble':
      return { nodes: [<path key="back" d={bubble(w, h)} {...white} />] };
    case 'dark':
      return { nodes: [rect({ fill: '#333333' })], ink: '#ffffff' };
    case 'light':
      return { nodes: [rect({ fill: resolveColor('@var+80', theme) })] };
    case 'accentBar':
      return { nodes: [rect({ fill: '#ffffff' }), <rect key="bar" width={0.04} height={h} fill={accent} />] };
    case 'shadow':
      return {
        nodes: [<rect key="shadow" x={0.03} y={0.03} width={w} height={h} fill="#999999" opacity={0.5} />, rect(white)],
      };
    case 'bracket':
      return {
        nodes: [line(`M0.05 0H0V${h}H0.05M${round5(w - 0.05)} 0H${w}V${h}H${round5(w - 0.05)}`, frame.stroke, 0.8)],
      };
    case 'circle':
      return {
        nodes: [
          <ellipse key="back" cx={w / 2} cy={h / 2} rx={round5(w / 2 + 0.02)} ry={round5(h / 2 + 0.02)} {...white} />,
        ],
      };
    // Also serves callout, the style of items that name none; the page shows through it slightly.
    default:
      return { nodes: [rect({ ...white, rx: 0.03, 'fill-opacity': 0.92 })] };
  }
}

/** A box with round corners and a tail that hangs from its bottom edge. */
function bubble(w: number, h: number): string {
  const r = round5(0.3 * h);
  const [right, bottom] = [round5(w - r), round5(h - r)];
  const corner = (x: number, y: number) => `A${r} ${r} 0 0 1 ${round5(x)} ${round5(y)}`;
  // Drawn from right to left, as the path runs clockwise: along the bottom to 0.9 h, down to the
  // tip and back up to the edge at 0.5 h.
  const tail = `H${round5(0.9 * h)}L${round5(0.35 * h)} ${round5(1.45 * h)}L${round5(0.5 * h)} ${h}`;
  return `M${r} 0H${right}${corner(w, r)}V${bottom}${corner(right, h)}${tail}H${r}${corner(0, bottom)}V${r}${corner(r, 0)}Z`;
}
