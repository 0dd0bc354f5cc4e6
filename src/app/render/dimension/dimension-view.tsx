/*
 * Draws a dimension line as a Preact SVG group. dimGeometry supplies the parts for one letter
 * size, and renderDimension joins them into a few path strings, sorted by how they are stroked,
 * with a text element per label. A transparent path of the lines, rays and label rectangles lies
 * first in the group and takes the pointer. Labels are turned along their line and, on a mirrored
 * shape, mirrored back so that they stay readable.
 */
import type { VNode } from 'preact';
import { svgMatrix } from '../../core/geometry/matrix.ts';
import { pointsToPath } from '../../core/geometry/path.ts';
import { cssFontFamily } from '../../core/text/measure.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { CharStyle, FullStyle, Page, Point, ResolvedTheme } from '../../core/types/index.ts';
import { round4 } from '../round.ts';
import { anchorIn, type Mirror, mirrorAbout, writingMirror } from '../text-turn.ts';
import { type DimensionLine, type DimLabel, dimGeometry, labelWidth } from './dimension.ts';
import { arrowhead, tick } from './end-marks.ts';

/** The size of a dimension's letters and marks, in inches. */
export const dimensionSize = ({ size = 8 }: CharStyle): number => Math.max(2, size) / 72;

/** A dimension line with its marks and labels; a layer colour replaces all colours. The text that is edited is left out. */
export function renderDimension(
  page: Page,
  line: DimensionLine,
  theme: ResolvedTheme,
  style: Pick<FullStyle, 'line' | 'char'>,
  { layerColor, isEdited }: { layerColor?: string; isEdited?: boolean } = {},
): VNode {
  // Letters, gaps, end marks, crosses and dashes are measured in this one size, so dimGeometry and
  // the mark helpers must get the same value. 8 points give 8 / 72 = 0.1111 inches.
  const size = dimensionSize(style.char);
  const geometry = dimGeometry(page, line, size);
  const color = layerColor ?? resolveColor(style.line.color, theme, '#404040');
  // Weight is in points. A weight of 0 isn't replaced by the default but still ends at the floor
  // of 0.003 inches.
  const width = Math.max(0.003, (style.line.weight ?? 0.5) / 72);
  const opacity = style.line.transparency ? round4(1 - style.line.transparency) : undefined;
  const rays = geometry.lines.filter(({ role }) => role === 'ray');
  const lines = geometry.lines.filter(({ role }) => role !== 'ray');
  // Any style but "eng" gets ticks: open strokes at 2.2 times the width, where arrowheads are
  // closed and filled.
  const arrows = line.sol.dim.style === 'eng';
  // A part without geometry stays an empty string, and its path is then left out below.
  const d = {
    lines: lines.map(({ pts }) => pointsToPath(pts)).join(''),
    rays: rays.map(({ pts }) => pointsToPath(pts)).join(''),
    ends: geometry.ends
      .map(end => (arrows ? `${pointsToPath(arrowhead(end, size, width))}Z` : pointsToPath(tick(end, size))))
      .join(''),
    marks: geometry.marks.map(mark => cross(mark, 0.45 * size)).join(''),
    labels: geometry.labels.map(label => labelArea(label, size)).join(''),
  };
  // Spread before an element's own attributes, so the ends can still replace the fill. Butt caps
  // stop a line exactly at its point.
  const stroke = { fill: 'none', stroke: color, 'stroke-linecap': 'butt' } as const;
  const mirror = writingMirror(page, line);
  const dashes = `${round4(0.5 * size)} ${round4(0.3 * size)}`;
  // While the text is edited the last label isn't drawn, as that is the one that can be typed; the
  // lower tiers of a baseline stay. Its rectangle remains in the pointer path.
  return (
    <g class="shp line dim" data-sid={line.id}>
      <path
        key="hit"
        d={d.lines + d.rays + d.labels}
        fill="transparent"
        stroke="transparent"
        stroke-width={round4(Math.max(0.7 * size, 0.06))}
        pointer-events="all"
      />
      {d.lines && <path key="ln" d={d.lines} {...stroke} stroke-width={round4(width)} stroke-opacity={opacity} />}
      {d.rays && (
        <path
          key="ray"
          d={d.rays}
          {...stroke}
          stroke-width={round4(0.8 * width)}
          stroke-dasharray={dashes}
          stroke-opacity={opacity}
        />
      )}
      {d.ends && (
        <path
          key="end"
          d={d.ends}
          {...stroke}
          fill={arrows ? color : 'none'}
          stroke-width={round4(arrows ? width : 2.2 * width)}
        />
      )}
      {d.marks && <path key="mark" d={d.marks} {...stroke} stroke-width={round4(0.8 * width)} />}
      {geometry.labels.slice(0, isEdited ? -1 : undefined).map(({ text, at, angle, align }, i) => (
        <text
          key={`t${i}`}
          x={round4(at.x)}
          y={round4(at.y)}
          transform={labelTurn(at, angle, size, mirror)}
          font-size={round4(size)}
          font-family={cssFontFamily(style.char.font || theme.font)}
          font-weight={style.char.bold ? 'bold' : undefined}
          font-style={style.char.italic ? 'italic' : undefined}
          fill={layerColor ?? resolveColor(style.char.color, theme, '#202020')}
          text-anchor={anchorIn(mirror, align)}
          xml:space="preserve"
        >
          {text}
        </text>
      ))}
    </g>
  );
}

/** Along its line, and mirrored back about the middle of the letters. */
function labelTurn({ x, y }: Point, angle: number, size: number, mirror: Mirror | undefined): string | undefined {
  // SVG wants degrees: -π/2 becomes rotate(-90 …), about the label's anchor.
  const turn = angle ? `rotate(${round4((angle * 180) / Math.PI)} ${round4(x)} ${round4(y)})` : '';
  const back = mirror ? svgMatrix(mirrorAbout(mirror, x, y - 0.35 * size)) : '';
  // SVG applies the rightmost transform first, so the letters are mirrored while still upright and
  // turned afterwards. The other order would mirror them about the wrong axis.
  return [turn, back].filter(Boolean).join(' ') || undefined;
}

const cross = ({ x, y }: Point, reach: number): string =>
  pointsToPath([
    { x: x - reach, y },
    { x: x + reach, y },
  ]) +
  pointsToPath([
    { x, y: y - reach },
    { x, y: y + reach },
  ]);

/** The rectangle that a label covers, for the pointer. */
function labelArea({ text, at, angle, align }: DimLabel, size: number): string {
  const width = labelWidth(text, size);
  // Measured along the text from its anchor: a centred label 0.33 wide starts at -0.165.
  const left = align === 'middle' ? -width / 2 : align === 'end' ? -width : 0;
  const corner = (along: number, down: number): Point => ({
    x: at.x + along * Math.cos(angle) - down * Math.sin(angle),
    y: at.y + along * Math.sin(angle) + down * Math.cos(angle),
  });
  // Relative to the baseline, with y growing downwards: the box reaches 0.95 letter heights up and
  // 0.25 down.
  const [top, bottom, right] = [-0.95 * size, 0.25 * size, left + width];
  return `${pointsToPath([corner(left, top), corner(right, top), corner(right, bottom), corner(left, bottom)])}Z`;
}
