import type { ComponentChildren } from 'preact';
import { invertMatrix, multiplyMatrix, scaleMatrix } from '../../../core/geometry/matrix.ts';
import { transformSegs } from '../../../core/geometry/path.ts';
import { pointsBounds } from '../../../core/geometry/rect.ts';
import { newPage } from '../../../core/model/create.ts';
import { localMatrix, routePoints, worldMatrix } from '../../../core/model/frame.ts';
import { scalePageLengths } from '../../../core/model/page-scale.ts';
import { slots } from '../../../core/slots.ts';
import { resolveColor } from '../../../core/theme/color.ts';
import type { Doc, FullStyle, Page, Point, Shape } from '../../../core/types/index.ts';
import { isDimension } from '../../../render/dimension/dimension.ts';
import { renderDimension } from '../../../render/dimension/dimension-view.tsx';
import { endLabels } from '../../../render/end-labels.tsx';
import { isRoad } from '../../../render/plan/road.ts';
import { renderRoads } from '../../../render/plan/roads.tsx';
import { isWall, renderWalls } from '../../../render/plan/walls.tsx';
import { drawCollapsed } from '../../../render/shape.tsx';
import { svgText } from '../../../render/svg-text.ts';
import { writingMirror } from '../../../render/text-turn.ts';
import { dashesAsAreas } from './dashes.tsx';
import type { Look } from './drawn-parts.ts';
import type { PageJob } from './page-job.ts';
import { wallAreas } from './wall-areas.tsx';

/** What a shape draws that files can't: a dimension, a wall, a road, the texts at the ends of a line. */
function drawnBy({ doc, paper, text: { palette } }: PageJob, line: Shape, style: FullStyle): ComponentChildren {
  const { theme } = palette;
  if (isDimension(line)) return renderDimension(paper, line, theme, style);
  if (line.sol?.ends) {
    const color = resolveColor(style.char.color, theme);
    return endLabels(line, style.char, line.sol.ends, color, writingMirror(paper, line));
  }
  // Those in groups aren't drawn as walls and roads.
  if (line.parent) return null;
  if (isWall(line)) {
    return wallAreas(doc, paper, theme, line) ?? renderWalls(doc, paper, theme, [line.id], () => true);
  }
  return isRoad(line) ? dashesAsAreas(renderRoads(paper, theme, [line.id], () => true)) : null;
}

/** Shapes that stand for one that draws itself. */
export interface OwnDrawing {
  doc: Doc;
  page: Page;
}

/** What stands in the place of a line, from the left and top of its box; nothing for one that files can draw. */
export function ownDrawing(job: PageJob, id: string, style: FullStyle): OwnDrawing | undefined {
  const line = job.paper.shapes[id]!;
  const { x, y } = pointsBounds(routePoints(line));
  const drawing = shapesOf(job, line, style, { x: -x, y: -y });
  return drawing && { ...drawing, page: scalePageLengths(drawing.page, job.scale, true) };
}

/** The same for a shape with a box, as its outline on paper. */
export function ownLooks(job: PageJob, shape: Shape, style: FullStyle): Look[] | undefined {
  const toBox = invertMatrix(worldMatrix(job.paper, shape));
  const page = isRoad(shape) || isWall(shape) ? shapesOf(job, shape, style, { x: 0, y: 0 })?.page : undefined;
  return page?.root.map(id => {
    const part = page.shapes[id]!;
    const M = multiplyMatrix(toBox, multiplyMatrix(localMatrix(part), scaleMatrix(part.w, part.h)));
    const paths = part.geom?.t === 'path' ? part.geom.paths : [];
    const { fill, line } = part.style ?? {};
    return {
      paths: paths.map(path => ({
        segs: transformSegs(path.segs, M),
        fill: path.fill === true,
        stroke: path.stroke === true,
      })),
      ...(fill && { fill }),
      ...(line && { line }),
    };
  });
}

/** What other parts of the program draw on a shape, such as the data that it shows, from the left and top of its box. */
export function extraShapes(job: PageJob, shape: Shape, style: FullStyle): OwnDrawing | undefined {
  const { paper, text } = job;
  const collapsed = drawCollapsed({ ctx: { page: paper, theme: text.palette.theme }, shape, style });
  const extras = job.extras?.(shape);
  const drawing = (collapsed || extras) && asShapes(job, [extras, collapsed], { x: 0, y: 0 });
  return drawing ? { ...drawing, page: scalePageLengths(drawing.page, job.scale, true) } : undefined;
}

function shapesOf(job: PageJob, shape: Shape, style: FullStyle, at: Point): OwnDrawing | undefined {
  const drawn = drawnBy(job, shape, style);
  return drawn && (!Array.isArray(drawn) || drawn.length) ? asShapes(job, drawn, at) : undefined;
}

/** A drawing as shapes; nothing while that can't be done. */
function asShapes({ doc, paper }: PageJob, drawn: ComponentChildren, at: Point): OwnDrawing | undefined {
  if (!slots.svgToShapes) return undefined;
  const { w, h } = paper;
  const svg = svgText(
    <svg xmlns="http://www.w3.org/2000/svg" width={w * 96} height={h * 96} viewBox={`0 0 ${w} ${h}`}>
      {drawn}
    </svg>,
  );
  const page = newPage(doc, '', { w, h });
  const own: Doc = { ...doc, pages: [page], nextId: 1, assets: {}, styles: [] };
  page.root = slots.svgToShapes(own, page, svg, { ...at, w, h });
  return { doc: own, page };
}
