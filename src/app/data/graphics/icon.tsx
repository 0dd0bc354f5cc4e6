/*
 * Turns a value into a small inline SVG icon. iconItem asks the rules for an index, drops an index
 * outside the chosen set, and returns a box whose draw callback runs later. drawDgIcon does the
 * drawing from a set name, an index and a side length, so a caller with its own size, such as a
 * legend, can use it directly. In most sets index 0 is the best or fullest icon, and higher ones
 * step down from there.
 */
import type { VNode } from 'preact';
import { round5 } from '../../render/round.ts';
import type { DrawnItem, ItemContext } from './item.ts';
import { FAMILY } from './letters.ts';
import { iconIndex } from './rules.ts';
import { starPath } from './star.ts';
import { AMBER, GREEN, ICON_SETS, RED } from './styles.ts';

/**
 * Inches, as in the box that iconItem returns.
 */
const SIZE = 0.22;
const GAP = 0.03;
/** The width of the white line round an icon, half of which shows, in parts of its size. */
const EDGE = 0.12;
/**
 * Indexed by icon: lights, arrows, checks and faces share this order.
 */
const SIGNALS = [GREEN, AMBER, RED];

/** The icon that stands for a value; nothing when it has none. */
export function iconItem({ item, value }: ItemContext): DrawnItem | undefined {
  const { style: set = 'flags' } = item;
  const index = iconIndex(item, value);
  // Both a negative index and one past the end of the set mean that nothing is drawn.
  if (index < 0 || index >= iconsOf(set).length) return undefined;
  // Five stars stand 0.9 of a side apart, so the row is 4 * 0.9 + 1 = 4.6 sides wide.
  const w = set === 'stars' ? 4.6 * SIZE : SIZE;
  // A red flag has to show on a red shape, too: both often follow from one value.
  const draw = () => (
    <g stroke="#ffffff" stroke-width={round5(EDGE * SIZE)} paint-order="stroke" stroke-linejoin="round">
      {drawDgIcon(set, index, SIZE)}
    </g>
  );
  return { w, h: SIZE, advance: SIZE + GAP, draw };
}

/**
 * The own-property test keeps a name like toString from finding an inherited member. The fallback
 * to flags matches the default case of drawDgIcon.
 */
const iconsOf = (set: string) => (Object.hasOwn(ICON_SETS, set) ? ICON_SETS[set]! : ICON_SETS.flags!);

/** An icon of a set in a square of n inches (a row of stars is wider); that of an unknown set is a flag. */
export function drawDgIcon(set: string, i: number, n: number): VNode[] {
  // Turns shares of the side into path coordinates: with n = 0.22, f(0.5, 0) gives "0.11 0".
  const f = (...shares: number[]) => shares.map(share => round5(share * n)).join(' ');
  const disc = (color: string) => <circle key="disc" cx={n / 2} cy={n / 2} r={n / 2} fill={color} />;
  const stroke = (d: string, color: string, width: number) => (
    <path key={d} d={d} fill="none" stroke={color} stroke-width={round5(width * n)} stroke-linecap="round" />
  );
  const signal = SIGNALS[i] ?? GREEN;
  switch (set) {
    case 'lights':
      return [
        <rect key="box" width={n} height={n} rx={round5(0.2 * n)} fill="#333333" />,
        <circle key="lamp" cx={n / 2} cy={n / 2} r={round5(0.34 * n)} fill={signal} />,
      ];
    case 'arrows': {
      // Points up as drawn; a quarter turn clockwise per index makes it up, right, then down.
      const arrow = `M${f(0.5, 0)}L${f(1, 0.5)}L${f(0.68, 0.5)}L${f(0.68, 1)}L${f(0.32, 1)}L${f(0.32, 0.5)}L${f(0, 0.5)}Z`;
      return [<path key="arrow" d={arrow} fill={signal} transform={`rotate(${i * 90} ${n / 2} ${n / 2})`} />];
    }
    case 'trend': {
      const color = [GREEN, '#7cb342', AMBER, '#ef8a35', RED][i] ?? GREEN;
      // Points right as drawn, so 45 * i - 90 degrees turns index 0 up, 2 level and 4 down. The
      // path sets its own stroke and so takes no white edge from the group in iconItem; a wider
      // white copy beneath it, 0.28 against 0.16 of the side, supplies one.
      const arrow = `M${f(0.08, 0.5)}L${f(0.92, 0.5)}M${f(0.62, 0.2)}L${f(0.92, 0.5)}L${f(0.62, 0.8)}`;
      return [
        <g key="arrow" transform={`rotate(${i * 45 - 90} ${n / 2} ${n / 2})`}>
          <path
            d={arrow}
            fill="none"
            stroke="#ffffff"
            stroke-width={round5((0.16 + EDGE) * n)}
            stroke-linecap="round"
          />
          {stroke(arrow, color, 0.16)}
        </g>,
      ];
    }
    case 'checks': {
      // A tick, an exclamation mark and a cross. The mark's dot is a line of almost no length that
      // the round caps make visible.
      const marks = [
        `M${f(0.27, 0.52)}L${f(0.43, 0.68)}L${f(0.73, 0.34)}`,
        `M${f(0.5, 0.24)}L${f(0.5, 0.55)}M${f(0.5, 0.75)}L${f(0.5, 0.755)}`,
        `M${f(0.32, 0.32)}L${f(0.68, 0.68)}M${f(0.68, 0.32)}L${f(0.32, 0.68)}`,
      ];
      return [disc(signal), stroke(marks[i] ?? marks[0]!, '#ffffff', 0.12)];
    }
    case 'signs':
      if (i === 1) return [<path key="sign" d={`M${f(0.5, 0.04)}L${f(1, 0.95)}L${f(0, 0.95)}Z`} fill={AMBER} />];
      if (i === 2) return [<path key="sign" d={`M${f(0.5, 0)}L${f(1, 0.5)}L${f(0.5, 1)}L${f(0, 0.5)}Z`} fill={RED} />];
      return [disc(GREEN)];
    case 'stars':
      // Index 0 fills all five stars, index 4 only the first.
      return [0, 1, 2, 3, 4].map(k => (
        <path key={k} d={starPath(n / 2 + 0.9 * n * k, n / 2, n / 2)} fill={k < 5 - i ? AMBER : '#d9d9d9'} />
      ));
    case 'ratings':
      return [0, 1, 2, 3].map(k => {
        // Heights run from a quarter of the side to all of it, and y is taken from the bottom so
        // that the bars share a base line.
        const h = round5(n * (0.25 + 0.25 * k));
        const color = k < 4 - i ? '#3b7bd6' : '#d0d0d0';
        return (
          <rect key={k} x={round5(0.26 * n * k)} y={round5(n - h)} width={round5(0.2 * n)} height={h} fill={color} />
        );
      });
    case 'quarters':
      return quarters(4 - i, n);
    case 'priority':
      // The number switches off the stroke it would inherit from the group in iconItem, which
      // would thicken its white digits.
      return [
        disc([RED, AMBER, '#3b7bd6'][i] ?? RED),
        <text
          key="number"
          x={n / 2}
          y={round5(n * 0.72)}
          font-size={round5(n * 0.62)}
          font-family={FAMILY}
          font-weight="bold"
          text-anchor="middle"
          fill="#ffffff"
          stroke="none"
        >
          {i + 1}
        </text>,
      ];
    case 'faces': {
      // y grows downwards, so a control point below the ends (0.88 against 0.6) makes a smile, and
      // one above them a frown.
      const mouths = [
        `M${f(0.28, 0.6)}Q${f(0.5, 0.88)} ${f(0.72, 0.6)}`,
        `M${f(0.3, 0.68)}L${f(0.7, 0.68)}`,
        `M${f(0.28, 0.76)}Q${f(0.5, 0.5)} ${f(0.72, 0.76)}`,
      ];
      const eye = (x: number) => (
        <circle key={x} cx={round5(x * n)} cy={round5(0.38 * n)} r={round5(0.07 * n)} fill="#ffffff" stroke="none" />
      );
      return [disc(signal), eye(0.34), eye(0.66), stroke(mouths[i] ?? mouths[0]!, '#ffffff', 0.08)];
    }
    default: {
      const color = String(ICON_SETS.flags![i] ?? GREEN);
      const flag = `M${f(0.15, 0.02)}L${f(0.9, 0.02)}L${f(0.7, 0.26)}L${f(0.9, 0.5)}L${f(0.15, 0.5)}Z`;
      const drawn = () => [
        <rect key="pole" x={round5(0.11 * n)} width={round5(0.08 * n)} height={n} fill="#555555" />,
        <path key="flag" d={flag} fill={color} />,
      ];
      // An edge round both, and none between them.
      return [
        <g key="edge">{drawn()}</g>,
        <g key="figure" stroke="none">
          {drawn()}
        </g>,
      ];
    }
  }
}

function quarters(filled: number, n: number): VNode[] {
  const r = n / 2;
  // Where the sector ends, going clockwise from the top: one quarter ends at the right, two at the
  // bottom, three at the left.
  const end = (count: number) => {
    const angle = (Math.PI / 2) * (count - 1);
    return `${round5(r + r * Math.cos(angle))} ${round5(r + r * Math.sin(angle))}`;
  };
  const nodes = [<circle key="disc" cx={r} cy={r} r={r} fill={filled >= 4 ? '#555555' : '#ffffff'} />];
  // A full circle can't be an arc, since its start and end would coincide and SVG would draw
  // nothing; the disc's own fill shows it instead.
  if (filled > 0 && filled < 4) {
    // Three quarters span more than 180 degrees and need the large-arc flag.
    const arc = `M${r} ${r}V0A${r} ${r} 0 ${filled > 2 ? 1 : 0} 1 ${end(filled)}Z`;
    nodes.push(<path key="part" d={arc} fill="#555555" />);
  }
  // The radius shrinks by half the ring's width, which keeps its outer rim inside the square.
  const ring = round5(0.08 * n);
  nodes.push(
    <circle key="ring" cx={r} cy={r} r={round5(r - ring / 2)} fill="none" stroke="#555555" stroke-width={ring} />,
  );
  return nodes;
}
