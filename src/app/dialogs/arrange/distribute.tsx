/*
 * Spreads the selected shapes evenly in one direction, by gaps, centers or one of their edges. On
 * OK, distribute picks the shapes that count, then changes the page in a single undo step. Edges
 * are handled here by distributeEdges; gaps and centers go to distributeShapes. Either way
 * keepInRooms runs last, on the places the shapes have by then.
 */
import { useState } from 'preact/hooks';
import { keepInRooms } from '../../core/layout/step-rooms.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { distributeShapes } from '../../core/pages/align.ts';
import { withoutContents } from '../../core/pages/contents.ts';
import { moveFreely } from '../../core/pages/move.ts';
import { store } from '../../core/store/store.ts';
import type { Page, Rect } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';
import './arrange.css';

/**
 * One type for both directions, since a single choice is in force at a time. The direction is not
 * stored: it follows from the list in which the value stands.
 */
type Spread = 'gapsH' | 'left' | 'centers' | 'right' | 'gapsV' | 'top' | 'middles' | 'bottom';

const HORIZONTAL: readonly Option<Spread>[] = [
  ['gapsH', 'Space evenly between shapes'],
  ['left', 'Distribute left edges'],
  ['centers', 'Distribute centers'],
  ['right', 'Distribute right edges'],
];

const VERTICAL: readonly Option<Spread>[] = [
  ['gapsV', 'Space evenly between shapes'],
  ['top', 'Distribute top edges'],
  ['middles', 'Distribute middles'],
  ['bottom', 'Distribute bottom edges'],
];

/**
 * Gaps, centers and middles have no entry, and it is this absence that sends them to
 * distributeShapes.
 */
const EDGES: Partial<Record<Spread, (box: Rect) => number>> = {
  left: ({ x }) => x,
  right: ({ x, w }) => x + w,
  top: ({ y }) => y,
  bottom: ({ y, h }) => y + h,
};

/** Moves less than this are rounding. */
const TOLERANCE = 1e-12;

/** Puts the edges of shapes of a draft page at equal steps between the outermost two. */
function distributeEdges(page: Page, ids: readonly string[], horizontal: boolean, edgeOf: (box: Rect) => number): void {
  // All edges are measured before anything moves, then sorted by place, so the order of selection
  // does not matter.
  const edges = ids.map(id => ({ id, at: edgeOf(shapeBounds(page, page.shapes[id]!)) }));
  edges.sort((a, b) => a.at - b.at);
  const first = edges[0]!.at;
  // Needs at least two ids, or it would divide by zero; distribute lets no fewer than three
  // through. Edges at 1, 1.5 and 5 give a step of 2.
  const step = (edges.at(-1)!.at - first) / (edges.length - 1);
  for (const [place, { id, at }] of edges.entries()) {
    // The middle one of these has to go to 1 + 2 * 1 = 3 and so moves by 1.5. The first gets 0,
    // and the last at most a rounding error, which is skipped.
    const by = first + step * place - at;
    if (Math.abs(by) > TOLERANCE) moveFreely(page, [id], horizontal ? by : 0, horizontal ? 0 : by);
  }
}

function distribute(how: Spread): void {
  // Lines, guides and shapes inside a parent take no part, and they do not count towards the
  // three.
  const chosen = store.selShapes.filter(
    ({ kind, parent }) => parent === undefined && kind !== 'line' && kind !== 'guide',
  );
  const ids = withoutContents(
    store.docPage,
    chosen.map(({ id }) => id),
  );
  // Counted after withoutContents, so the number is that of the shapes that would really be moved.
  // With two, both are outermost and there is nothing to spread.
  if (ids.length < 3) {
    store.showToast('Select three or more shapes.');
    return;
  }
  const horizontal = HORIZONTAL.some(([id]) => id === how);
  const edgeOf = EDGES[how];
  store.exec('Distribute Shapes', (_, page) => {
    if (edgeOf) distributeEdges(page, ids, horizontal, edgeOf);
    else distributeShapes(page, ids, horizontal, how === 'gapsH' || how === 'gapsV' ? 'gaps' : 'centers');
    // Inside the same step as the moves, so one undo takes back both.
    keepInRooms(page, ids);
  });
}

function DistributeShapes() {
  // Both groups show this one value and share a name, so choosing in one clears the other.
  const [how, setHow] = useState<Spread>('gapsH');
  return (
    <Dialog title="Distribute Shapes" width={440} onOk={() => distribute(how)}>
      <p>Select three or more shapes.</p>
      <div class="arrange-columns">
        <GroupBox title="Horizontal distribution">
          <RadioGroup value={how} options={HORIZONTAL} onChange={setHow} name="distribution" />
        </GroupBox>
        <GroupBox title="Vertical distribution">
          <RadioGroup value={how} options={VERTICAL} onChange={setHow} name="distribution" />
        </GroupBox>
      </div>
    </Dialog>
  );
}

registerDialog('distribute', DistributeShapes);
