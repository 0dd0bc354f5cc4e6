/*
 * Checks that a layer's state decides alike for glue, automatic connection, splitting a connector
 * and dropping into a container. Each case builds one drawing with `scene`, and `met` then tries
 * the four in turn on the shared store, giving one result for each.
 */
import { beforeEach, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { newLayer } from '../../core/model/create.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import type { Layer, Master } from '../../core/types/index.ts';
import '../../library/stencils/index.ts';
import { findGlueTarget } from '../snap/glue-target.ts';
import { autoConnect } from './auto-connect.ts';
import { endStencilDrag, startStencilDrag, stencilDragOver } from './stencil-drag.ts';
import { open } from './testing/mouse.ts';

const rest = { layers: ['l'] };
/**
 * Page inches to canvas pixels, 96 to the inch; this holds only at the zoom of 1 that `scene`
 * sets.
 */
const screen = (x: number, y: number) => ({ x: (x - store.scroll.x) * 96, y: (y - store.scroll.y) * 96 });

function dropOn(x: number, y: number): void {
  startStencilDrag(builtinMaster('basic.rectangle') as Master);
  stencilDragOver(screen(x, y), false);
  endStencilDrag(screen(x, y));
}

/**
 * `b`, `line` and `room` lie on the layer under test; `a`, `c` and `d` don't, so they take part in
 * each case.
 */
function scene(layer: Partial<Layer>): void {
  open(
    drawing(
      {
        a: box(2, 2),
        b: box(5, 2, 1, 1, rest),
        c: box(2, 6),
        d: box(8, 6),
        line: line('c', 'd', rest),
        room: box(9, 2, 2, 2, { ...rest, cont: { kind: 'container', members: [] } }),
      },
      { layers: [{ ...newLayer('Rest'), id: 'l', ...layer }] },
    ),
  );
  store.zoom = 1;
}

/** What a connector from `a`, drops on the connector and into the container, and glue meet. */
function met(): unknown[] {
  const { doc, docPage } = store;
  const glue = findGlueTarget(doc, docPage, { x: 5, y: 2 }, 0.1, new Set(), { shapes: true })?.glue.shape;
  autoConnect('a', 'right');
  const next = store.sel[0];
  // Halfway between `c` at 2 and `d` at 8: when the drop splits the connector, `line` no longer
  // ends at `d`.
  dropOn(5, 6);
  const isSplit = store.docPage.shapes.line?.conn?.end?.shape !== 'd';
  dropOn(9, 2);
  return [glue, next === 'b', isSplit, store.docPage.shapes.room?.cont?.members.length];
}

// With snapping on, a drop could land beside the place that the test names.
beforeEach(() => store.set('view', { ...store.view, snap: false }));

test.each<[string, Partial<Layer>, unknown[]]>([
  ['takes part while its layer shows', {}, ['b', true, true, 1]],
  ['takes no part while its layer is hidden', { visible: false }, [undefined, false, false, 0]],
  ['is connected on a locked layer, and stays as it is', { lock: true }, ['b', true, false, 0]],
])('what lies on a layer %s', (_, layer, result) => {
  scene(layer);
  expect(met()).toEqual(result);
});
