import type { VNode } from 'preact';
import { pointsBounds } from '../../../core/geometry/rect.ts';
import { newPage } from '../../../core/model/create.ts';
import { routePoints } from '../../../core/model/frame.ts';
import { scalePageLengths } from '../../../core/model/page-scale.ts';
import { slots } from '../../../core/slots.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import type { Doc, FullStyle, Page, Shape } from '../../../core/types/index.ts';
import { isDimension } from '../../../render/dimension/dimension.ts';
import { renderDimension } from '../../../render/dimension/dimension-view.tsx';
import { endLabels } from '../../../render/end-labels.tsx';
import { isRoad } from '../../../render/plan/road.ts';
import { renderRoads } from '../../../render/plan/roads.tsx';
import { isWall, renderWalls } from '../../../render/plan/walls.tsx';
import { svgText } from '../../../render/svg-text.ts';
import { writingMirror } from '../../../render/text-turn.ts';
import type { PageJob } from './page-job.ts';

/** What a line draws that no line of a file can: a dimension, a wall, a road, the texts at its ends. */
function drawnBy({ doc, paper, text: { palette } }: PageJob, line: Shape, style: FullStyle): VNode | VNode[] | null {
  const { theme } = palette;
  if (isDimension(line)) return renderDimension(paper, line, theme, style);
  if (line.sol?.ends) {
    const color = resolveColor(style.char.color, theme);
    return endLabels(line, style.char, line.sol.ends, color, writingMirror(paper, line));
  }
  // Those in groups aren't drawn as walls and roads.
  if (line.parent) return null;
  if (isWall(line)) return renderWalls(doc, paper, theme, [line.id], () => true);
  return isRoad(line) ? renderRoads(paper, theme, [line.id], () => true) : null;
}

/** Shapes that stand for a line in a group of its own, measured from the left and top of its box. */
export interface OwnDrawing {
  doc: Doc;
  page: Page;
}

/** Nothing for a line that a file can draw itself. */
export function ownDrawing(job: PageJob, id: string, style: FullStyle): OwnDrawing | undefined {
  const { doc, paper, scale } = job;
  const line = paper.shapes[id]!;
  const drawn = slots.svgToShapes && drawnBy(job, line, style);
  if (!drawn || (Array.isArray(drawn) && !drawn.length)) return undefined;
  const { w, h } = paper;
  const svg = svgText(
    <svg xmlns="http://www.w3.org/2000/svg" width={w * 96} height={h * 96} viewBox={`0 0 ${w} ${h}`}>
      {drawn}
    </svg>,
  );
  const { x, y } = pointsBounds(routePoints(line));
  const page = newPage(doc, '', { w, h });
  const own: Doc = { ...doc, pages: [page], nextId: 1, assets: {}, styles: [] };
  page.root = slots.svgToShapes!(own, page, svg, { x: -x, y: -y, w, h });
  return { doc: own, page: scalePageLengths(page, scale, true) };
}
