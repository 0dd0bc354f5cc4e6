/*
 * Runs chains of pseudo-random edits through an EditorStore and checks the page after each one
 * that changes the document. anyEdit picks shapes from the page as it stands and returns a
 * function that the store then applies. places pairs lookups kept between edits with the same
 * places computed afresh, so a lookup that missed a change shows up as a difference. The changed
 * documents are also kept as JSON, against which undo and redo are compared at the end.
 */
import { expect, test } from 'vitest';
import { makeLineMaster } from '../catalogue/master.ts';
import { routeObstacles, settledObstacles } from '../connectors/route/obstacles.ts';
import { placeBasic, placeMaster } from '../masters/place.ts';
import { newDoc } from '../model/create.ts';
import { everyShape } from '../model/found-on-page.ts';
import { shapeBounds } from '../model/frame.ts';
import { isConnector } from '../model/glued-lines.ts';
import { indexOf } from '../model/page-index.ts';
import type { Place } from '../model/places.ts';
import { EditorStore } from '../store/store.ts';
import { faults, random } from '../testing/random.ts';
import type { Doc, Page } from '../types/index.ts';
import { containersUnder, setContainer } from './containers.ts';
import { copyShapes } from './copy.ts';
import { deleteShapes } from './delete.ts';
import { setEndGlue } from './glue.ts';
import { addToGroup, groupShapes, ungroupShapes } from './group.ts';
import { moveShapes } from './move.ts';
import { reorderShapes } from './order.ts';
import { resizeShape } from './size.ts';
import { flipShapes, rotateShapes } from './turn.ts';

const CONNECTOR = makeLineMaster('line', 'Connector', 1, {});
const KINDS = ['container', 'list', undefined, undefined, undefined] as const;

/** One edit of any kind; `now` is the page as it is. */
function anyEdit(next: () => number, now: Page): (doc: Doc, page: Page) => unknown {
  const any = <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!;
  const all = Object.keys(now.shapes);
  // One to three ids, possibly with repeats: a draw of 0.5 gives slice(1), which leaves two. An
  // empty page gives none.
  const ids = all.length ? [any(all), any(all), any(all)].slice(Math.floor(next() * 3)) : [];
  const solid = all.filter(id => now.shapes[id]!.kind !== 'line');
  // Without solid shapes a and b are undefined, which connect and the resizing check for; they may
  // also be one and the same shape.
  const [a, b, kind, dx, dy] = [any(solid), any(solid), any(KINDS), next() * 8, next() * 6];
  const place = (doc: Doc, page: Page) => {
    const size = kind ? 3 : 1;
    const shape = placeBasic(doc, page, 'rect', dx, dy, size, size);
    // This draw happens while the edit runs, so running the edit twice would shift all later
    // random choices.
    if (kind) shape.cont = { kind, members: [], autoResize: any(['fit', 'expand']) };
  };
  const connect = (doc: Doc, page: Page) => {
    if (!a || !b) return;
    const line = placeMaster(doc, page, CONNECTOR, dx, dy);
    setEndGlue(line, 'begin', { shape: a });
    setEndGlue(line, 'end', { shape: b });
  };
  // Placing and connecting are listed twice, so each is drawn two times in fifteen, which gives
  // the other edits shapes to work on.
  return any<(doc: Doc, page: Page) => unknown>([
    place,
    place,
    connect,
    connect,
    (_, page) => moveShapes(page, ids, dx - 4, dy - 3),
    (_, page) => rotateShapes(page, ids, 30),
    (_, page) => flipShapes(page, ids, dx < 4),
    (_, page) => a && resizeShape(page, page.shapes[a]!, dx, dy),
    (_, page) => reorderShapes(page, ids, 'back'),
    (doc, page) => groupShapes(doc, page, ids),
    (_, page) => void addToGroup(page, a ?? '', ids),
    (_, page) => ungroupShapes(page, ids),
    (doc, page) => copyShapes(doc, now, page, ids, 1, 1),
    (_, page) => deleteShapes(page, ids.slice(1)),
    (_, page) => {
      for (const [id, container] of containersUnder(now, ids)) setContainer(page, id, container);
    },
  ]);
}

const EVERYWHERE = { x: -1e3, y: -1e3, w: 2e3, h: 2e3 };
/** A group may have several places. */
const inOrder = (places: readonly Place[]) =>
  [...places].sort((a, b) => a.id.localeCompare(b.id) || a.r.x - b.r.x || a.r.y - b.r.y);

/** Places that are kept from edit to edit, and those found anew. */
function places(page: Page): [kept: Place[], found: Place[]][] {
  const lines = Object.values(page.shapes).filter(isConnector);
  return [
    [settledObstacles(page).near(EVERYWHERE), routeObstacles(page)],
    [indexOf(page).lines.near(EVERYWHERE), lines.map(line => ({ id: line.id, r: shapeBounds(page, line) }))],
  ];
}

test('whatever is done to a drawing, it stays sound and can be undone', () => {
  for (let seed = 1; seed <= 20; seed++) {
    const next = random(seed);
    const store = new EditorStore();
    store.setDoc(newDoc());
    const steps = [JSON.stringify(store.doc)];
    for (let step = 1; step <= 80; step++) {
      const edit = anyEdit(next, store.docPage);
      const { doc } = store;
      // Steps 1 and 2 of every three go through exec, the third through a preview that is then
      // committed; both ways have to leave the same sound state.
      if (step % 3) store.exec('Edit', edit);
      else {
        store.preview(edit);
        store.commitPreview('Drag');
      }
      // An edit without effect leaves the same document object. It must not add a step, since the
      // number of steps is later the number of undos.
      if (store.doc === doc) continue;
      steps.push(JSON.stringify(store.doc));
      // The edit turns into its source text here, so a failure names the kind of edit as well as
      // the seed and step.
      const where = `seed ${seed}, step ${step}: ${edit}`;
      expect(faults(store.docPage), where).toEqual([]);
      const { shapes } = store.docPage;
      // Compared by identity: a list kept from before the edit would still hold records that the
      // page has since replaced.
      const isStale = everyShape(shapes).some(shape => shapes[shape.id] !== shape);
      expect(isStale, where).toBe(false);
      for (const [kept, found] of places(store.docPage)) expect(inOrder(kept), where).toEqual(inOrder(found));
    }
    expect(store.toast?.text).toBeUndefined();
    const last = steps.length - 1;
    store.undo(last);
    expect(JSON.stringify(store.doc)).toBe(steps[0]);
    for (let step = 1; step <= last; step++) {
      store.redo();
      // Comparing to a boolean keeps two whole documents out of the failure message.
      expect(JSON.stringify(store.doc) === steps[step], `seed ${seed}, step ${step} again`).toBe(true);
    }
  }
});
