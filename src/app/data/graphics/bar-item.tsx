/*
 * Draws one value of a shape as a bar, gauge, row of stars or group of columns, with an optional
 * caption above it. barItem asks barOf for a size and a function that makes the nodes, places the
 * label on top and adds up the height that the item takes. The nodes are made when draw is called,
 * so measuring an item costs no drawing. Values reach the drawings as a share from 0 to 1 of the
 * item's range.
 */
import type { VNode } from 'preact';
import { clamp } from '../../core/geometry/rect.ts';
import { resolveColor } from '../../core/theme/color.ts';
import { round5 } from '../../render/round.ts';
import type { DrawnItem, ItemContext } from './item.ts';
import { FAMILY, fitted, LETTERS, widthOf } from './letters.ts';
import { fractionOf, matchingRule } from './rules.ts';
import { starPath } from './star.ts';
import { AMBER, GREEN, IN_PER_PT, RED } from './styles.ts';

const GAP = 0.04;
const WIDEST_LABEL = 2.8;
const FRAME = { stroke: '#8a8a8a', 'stroke-width': round5(0.5 * IN_PER_PT) };
const TRACK = { fill: '#ffffff', ...FRAME };

interface Bar {
  w: number;
  h: number;
  nodes: () => VNode[];
}

/** A number as a bar or a gauge between the item's smallest and largest. */
export function barItem(context: ItemContext): DrawnItem {
  const { item, shown, caption } = context;
  const { style = 'bar' } = item;
  const bar = barOf(style, context);
  const label = item.label === false ? '' : fitted(`${caption}: ${shown}`, WIDEST_LABEL, LETTERS);
  // With a label the bar moves down by 1.4 times the letter size; without one it starts at 0.
  const top = label ? LETTERS * 1.4 : 0;
  const h = top + bar.h + 0.02;
  const draw = () => [
    label ? (
      <text key="label" y={round5(LETTERS)} font-size={round5(LETTERS)} font-family={FAMILY} fill="#333333">
        {label}
      </text>
    ) : null,
    <g key="bar" transform={top ? `translate(0 ${round5(top)})` : undefined}>
      {bar.nodes()}
    </g>,
  ];
  // The item's width is that of the bar alone. A label 1.5 wide over a bar of 1.2 reports the
  // remaining 0.3 as beyond.
  const over = label ? widthOf(label, LETTERS) - bar.w : 0;
  return { w: bar.w, h, advance: h + GAP, style, draw, ...(over > 0 && { beyond: { w: over } }) };
}

function barOf(style: string, { item, value, theme, width: shapeWidth, otherValue }: ItemContext): Bar {
  // A value without a usable fraction counts as 0, and one outside the range is drawn as empty or
  // full.
  const share = (text: string) => clamp(fractionOf(item, text) || 0, 0, 1);
  const part = share(value);
  const fill = resolveColor(matchingRule(item, value)?.color ?? '@accent2', theme);
  // Follows the shape within limits: a shape 1 wide gets 0.9, one 3 wide gets 1.6.
  const width = round5(clamp(0.9 * shapeWidth, 0.8, 1.6));
  const flat = (h: number): Bar => ({
    w: width,
    h,
    nodes: () => [
      <rect key="track" width={width} height={h} {...TRACK} />,
      <rect key="bar" width={round5(part * width)} height={h} fill={fill} />,
    ],
  });
  switch (style) {
    case 'bar2':
      return flat(0.22);
    case 'vbar':
      return {
        w: 0.16,
        h: 0.6,
        // SVG's y runs downwards, so the bar starts lower the smaller its share: 0.25 gives y 0.45
        // and height 0.15.
        nodes: () => [
          <rect key="track" width={0.16} height={0.6} {...TRACK} />,
          <rect key="bar" y={round5(0.6 * (1 - part))} width={0.16} height={round5(0.6 * part)} fill={fill} />,
        ],
      };
    case 'progress':
      return progress(width, part, fill);
    case 'divided':
      return divided(width, part, fill);
    case 'stars':
      return {
        w: 1.04,
        h: 0.2,
        // Rounds to whole stars, halves upwards: a share of 0.5 is 2.5 stars, and k = 0, 1 and 2
        // are lit.
        nodes: () =>
          [0, 1, 2, 3, 4].map(k => (
            <path key={k} d={starPath(0.1 + 0.21 * k, 0.1, 0.1)} fill={k + 0.5 <= 5 * part ? AMBER : '#dddddd'} />
          )),
      };
    case 'speedo':
      return { w: 0.7, h: 0.4, nodes: () => speedometer(part) };
    case 'thermo':
      return { w: 0.2, h: 0.65, nodes: () => thermometer(part) };
    case 'multibar': {
      // The item's own value comes first, and all columns share its range. They stand 0.17 apart
      // without a gap behind the last: three take 0.46.
      const fields = [value, ...(item.fields ?? []).map(otherValue)];
      const w = round5(fields.length * 0.17 - 0.05);
      const columns = () =>
        fields.map((text, i) => {
          const h = round5(0.5 * share(text));
          // The colours start over after six columns.
          const color = resolveColor(`@accent${(i % 6) + 1}`, theme);
          return <rect key={i} x={round5(0.17 * i)} y={round5(0.5 - h)} width={0.12} height={h} fill={color} />;
        });
      return { w, h: 0.5, nodes: () => [...columns(), <path key="base" d={`M0 0.5H${w}`} {...FRAME} />] };
    }
    // A style that has no case of its own is drawn as the thin bar, too.
    default:
      return flat(0.12);
  }
}

function progress(w: number, part: number, fill: string): Bar {
  const h = 0.18;
  const percent = `${Math.round(part * 100)}%`;
  return {
    w,
    h,
    // The bar is at least as wide as it is high, so its round ends keep their shape; 0% still
    // shows a dot.
    nodes: () => [
      <rect key="track" width={w} height={h} rx={h / 2} fill="#e6e6e6" />,
      <rect key="bar" width={round5(Math.max(h, part * w))} height={h} rx={h / 2} fill={fill} />,
      <text
        key="percent"
        x={w / 2}
        y={round5(h / 2 + LETTERS * 0.9 * 0.35)}
        font-size={round5(LETTERS * 0.9)}
        font-family={FAMILY}
        text-anchor="middle"
        fill="#222222"
      >
        {percent}
      </text>,
    ],
  };
}

function divided(w: number, part: number, fill: string): Bar {
  // Four gaps of 0.02 lie between five segments: a width of 1.08 leaves 0.2 for each.
  const segment = (w - 4 * 0.02) / 5;
  return {
    w,
    h: 0.14,
    // A segment is lit once its whole fifth is reached: 0.59 lights two. The tiny addition keeps a
    // rounding error from losing the third at 0.6.
    nodes: () =>
      [1, 2, 3, 4, 5].map(n => (
        <rect
          key={n}
          x={round5((n - 1) * (segment + 0.02))}
          width={round5(segment)}
          height={0.14}
          fill={n / 5 <= part + 1e-9 ? fill : '#e0e0e0'}
        />
      )),
  };
}

function speedometer(part: number): VNode[] {
  const [cx, cy, r] = [0.35, 0.4, 0.33];
  // Share 0 points left, 0.5 up and 1 right, as a negative sine leads upwards in SVG.
  const at = (share: number, radius: number) => {
    const angle = Math.PI * (1 + share);
    return `${round5(cx + radius * Math.cos(angle))} ${round5(cy + radius * Math.sin(angle))}`;
  };
  // Each arc spans a third of the half circle, so the flag for large arcs stays 0.
  const arc = (color: string, i: number) => (
    <path
      key={color}
      d={`M${at(i / 3, r)}A${r} ${r} 0 0 1 ${at((i + 1) / 3, r)}`}
      fill="none"
      stroke={color}
      stroke-width={0.07}
    />
  );
  // Later nodes cover earlier ones: the needle lies over the arcs, and the hub over its foot.
  return [
    ...[RED, AMBER, GREEN].map(arc),
    <path
      key="needle"
      d={`M${cx} ${cy}L${at(part, 0.85 * r)}`}
      stroke="#333333"
      stroke-width={0.02}
      stroke-linecap="round"
    />,
    <circle key="hub" cx={cx} cy={cy} r={0.035} fill="#333333" />,
  ];
}

function thermometer(part: number): VNode[] {
  const [h, bulb] = [0.65, 0.09];
  const tube = { x: 0.065, width: 0.07, rx: 0.035 };
  const room = h - bulb;
  // The level rises from the bulb's centre at 0.56; half full is 0.28 high. The bulb is red even
  // at 0.
  const filled = round5(part * room);
  return [
    <rect key="tube" {...tube} height={room} {...TRACK} />,
    <rect key="level" {...tube} y={round5(room - filled)} height={filled} fill={RED} />,
    <circle key="bulb" cx={0.1} cy={h - bulb} r={bulb} fill={RED} {...FRAME} />,
  ];
}
