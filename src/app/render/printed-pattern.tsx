import type { VNode } from 'preact';
import { scaleMatrix } from '../core/geometry/matrix.ts';
import { pathBounds, segsToPath } from '../core/geometry/path.ts';
import { resolveColor } from '../core/theme/color.ts';
import type { Segments } from '../core/types/index.ts';
import { TILE_UNIT } from './fill.tsx';
import { hatchLines } from './hatch-lines.ts';
import { patternTile } from './pattern-tiles.ts';
import { round5 } from './round.ts';
import { defId, type ShapePaint } from './shape-paint.ts';

/** A path filled with its shape's pattern, for print: as lines that are cut off at the path. */
export function printedPattern(paint: ShapePaint, segs: Segments, n: number): VNode | null {
  const { style, ctx, defs } = paint;
  const { pattern = 2, color = '@dk1', color2, transparency = 0 } = style.fill;
  const area = pathBounds(segs, scaleMatrix(1 / TILE_UNIT));
  if (!area) return null;
  const id = defId(paint, `-c${n}`);
  const d = segsToPath(segs);
  defs.push(
    <clipPath id={id}>
      <path d={d} />
    </clipPath>,
  );
  return (
    <g key={`g${n}`} opacity={transparency ? round5(1 - transparency) : undefined}>
      <path d={d} fill={resolveColor(color2, ctx.theme, '#ffffff')} />
      <g clip-path={`url(#${id})`}>
        <g transform={`scale(${TILE_UNIT})`} fill="none" stroke={resolveColor(color, ctx.theme, '#000000')}>
          {hatchLines(patternTile(pattern), area).map(({ d, w, dashes }) => (
            <path key={d} d={d} stroke-width={w} stroke-dasharray={dashes?.join(' ')} />
          ))}
        </g>
      </g>
    </g>
  );
}
