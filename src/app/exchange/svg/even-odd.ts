import { flattenPath } from '../../core/geometry/path.ts';
import { pointInPolygon, signedArea } from '../../core/geometry/polyline.ts';
import type { Point, Segment, Segments } from '../../core/types/index.ts';

/** Figures of which a path may consist for its holes to be looked for. */
const MOST = 500;

/**
 * An outline whose holes lie where every second figure around them would put them, as one whose holes run against the
 * figure around them. That is how shapes are filled.
 */
export function holesTurned(segs: Segments): Segments {
  const figures = figuresOf(segs);
  if (figures.length < 2 || figures.length > MOST) return segs;
  const polygons = figures.map(figure => flattenPath(figure)[0]?.pts ?? []);
  return figures.flatMap((figure, i) => {
    const [first] = polygons[i]!;
    const around = polygons.filter((polygon, other) => other !== i && first && pointInPolygon(polygon, first));
    const isHole = around.length % 2 === 1;
    return signedArea(polygons[i]!) < 0 === isHole ? figure : reversed(figure);
  });
}

function figuresOf(segs: Segments): Segments[] {
  const figures: Segments[] = [];
  let start: Segment = [0, 0, 0];
  let isClosed = true;
  for (const seg of segs) {
    if (seg[0] === 0) {
      start = seg;
      figures.push([seg]);
    } else {
      // What follows a closed figure without a move begins where that one did.
      if (isClosed && seg[0] !== 3) figures.push([start]);
      figures.at(-1)?.push(seg);
    }
    isClosed = seg[0] === 3;
  }
  return figures.filter(figure => figure.length > 1);
}

/** The same figure, drawn the other way round. */
function reversed(figure: Segments): Segments {
  const drawn = figure.filter(seg => seg[0] !== 3) as Exclude<Segment, readonly [3]>[];
  const ends = drawn.map((seg): Point => (seg[0] === 2 ? { x: seg[5], y: seg[6] } : { x: seg[1], y: seg[2] }));
  const back: Segments = [[0, ends.at(-1)!.x, ends.at(-1)!.y]];
  for (let i = drawn.length - 1; i > 0; i--) {
    const seg = drawn[i]!;
    const { x, y } = ends[i - 1]!;
    back.push(seg[0] === 2 ? [2, seg[3], seg[4], seg[1], seg[2], x, y] : [1, x, y]);
  }
  if (drawn.length < figure.length) back.push([3]);
  return back;
}
