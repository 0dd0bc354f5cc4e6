/*
 * Draws small triangles beside a cross-functional flowchart, one at each lane boundary and one at
 * either end. The shared hover state decides which chart gets them: a hovered lane or phase leads
 * to its chart, and an arrow under the pointer records the chart itself. Pressing an arrow clears
 * that record and runs the insert command with the index of the boundary.
 */
import { shapeBounds } from '../../core/model/frame.ts';
import { isOpen } from '../../core/pages/drop-target.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { toScreen } from '../../core/view/viewport.ts';
import { run } from '../../ui/commands.ts';
import { isDragging } from '../gesture/drag.ts';
import { type Hover, setHover, useHover } from '../gesture/hover.ts';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /** "reverse" puts the headings of a cross-functional flowchart at its far side. */
    flow?: string;
  }
}

/** Pixels from the chart to the tip of an arrow, and the size of the arrow. */
const GAP = 10;
const HALF = 7;
const DEPTH = 7;

/**
 * An arrow's `frame` outranks the shape, so the arrows stay while the pointer is on one, outside
 * the chart. Dangling ids end in undefined.
 */
function frameUnder(page: Page, { frame, shape }: Hover): Shape | undefined {
  const hovered = page.shapes[frame ?? shape ?? ''];
  const { cff, frame: chart } = hovered?.sol ?? {};
  // Phases lie over the lanes.
  const home = cff === 'lane' ? hovered!.memberOf : cff === 'phase' && typeof chart === 'string' ? chart : hovered?.id;
  const found = page.shapes[home ?? ''];
  return found?.sol?.cff === 'frame' && isOpen(page, found) ? found : undefined;
}

/** Arrows at the edge of a cross-functional flowchart that insert a swimlane between two others. */
export function LaneArrows({ page }: { page: Page }) {
  const hover = useHover();
  const frame = frameUnder(page, hover);
  if (!frame || store.tool !== 'pointer' || isDragging() || store.editing) return null;
  const isUpright = frame.sol!.dir === 'v';
  const isReverse = frame.sol!.flow === 'reverse';
  const lanes = (frame.cont?.members ?? [])
    .flatMap(id => page.shapes[id] ?? [])
    .filter(shape => shape.sol?.cff === 'lane')
    .map(lane => shapeBounds(page, lane))
    .sort((a, b) => (isUpright ? a.x - b.x : a.y - b.y));
  const [first] = lanes;
  if (!first) return null;
  const { x, y, w, h } = shapeBounds(page, frame);
  // The index counts the lanes before the place: lanes from y 2 to 3 and 3 to 4 give 2, 3, 4, and
  // index 1 inserts between them.
  const places = isUpright ? [first.x, ...lanes.map(r => r.x + r.w)] : [first.y, ...lanes.map(r => r.y + r.h)];
  const away = isReverse ? 1 : -1;
  return (
    <>
      {places.map((place, index) => {
        const edge = isUpright
          ? toScreen({ x: place, y: isReverse ? y + h : y })
          : toScreen({ x: isReverse ? x + w : x, y: place });
        // The tip points at the chart. For an edge at (100, 50) on the near side it is at (100,
        // 40), and the base runs from x 107 to 93 at y 33.
        const d = isUpright
          ? `M${edge.x} ${edge.y + away * GAP}l${HALF} ${away * DEPTH}h${-2 * HALF}z`
          : `M${edge.x + away * GAP} ${edge.y}l${away * DEPTH} ${HALF}v${-2 * HALF}z`;
        return (
          <path
            key={index}
            class="ac-arrow lane-arrow"
            data-testid="lane-insert"
            data-index={index}
            data-own-pointer
            d={d}
            onPointerEnter={() => setHover({ frame: frame.id })}
            onPointerLeave={() => setHover({ frame: undefined })}
            onPointerDown={() => {
              setHover({ frame: undefined });
              run('cffInsertLaneAt', { frame: frame.id, index });
            }}
          >
            <title>Insert a swimlane here</title>
          </path>
        );
      })}
    </>
  );
}
