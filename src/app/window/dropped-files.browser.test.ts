import { expect, test, vi } from 'vitest';
import { store } from '../core/store/store.ts';
import { drawing } from '../core/testing/drawing.ts';
import { setViewport } from '../core/view/viewport.ts';
import { setBridge } from '../lib/bridge.ts';
import { acceptDroppedFiles } from './dropped-files.ts';

const SVG = '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="48"/>';

/** Drops files 3 by 2 inches from the corner of the page. */
function drop(...files: File[]): void {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  // At 96 pixels to the inch, 288 and 192 are 3 and 2 inches, given zoom 1 and no scroll.
  dispatchEvent(new DragEvent('drop', { dataTransfer, clientX: 288, clientY: 192, cancelable: true }));
}

test('dropped pictures lie where they were dropped, one step; drawings open, as all do in the File view', async () => {
  document.body.innerHTML = '<div class="canvas" style="position: fixed; inset: 0"></div>';
  const opened: string[] = [];
  setBridge({
    pathFor: async ({ name }) => name,
    readFile: async path => {
      opened.push(path);
      // Empty bytes are no drawing, so each opening fails and ends in `console.error`, which the
      // last part counts.
      return new Uint8Array();
    },
    message: async () => 1,
  });
  // These can't be read.
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {});
  acceptDroppedFiles();
  store.setDoc(drawing({}));
  store.zoom = 1;
  setViewport(800, 600);
  store.scroll = { x: 0, y: 0 };

  drop(new File([SVG], 'a.svg'), new File([SVG], 'b.svg'));
  await expect
    .poll(() => store.selShapes)
    .toMatchObject([
      { name: 'a', x: 3, y: 2, w: 1, h: 0.5 },
      { name: 'b', x: 3.25, y: 2.25 },
    ]);
  // Both pictures share one undo step, and neither was read through the bridge.
  expect([store.undoLabels(), opened]).toEqual([['Insert Picture'], []]);

  drop(new File(['PK'], 'plan.vsdx'));
  await expect.poll(() => opened).toEqual(['plan.vsdx']);
  store.backstage = 'home';
  // The same picture as before, but over the File view it goes to the opener.
  drop(new File([SVG], 'a.svg'));
  await expect.poll(() => failures.mock.calls).toHaveLength(2);
  expect(opened).toEqual(['plan.vsdx', 'a.svg']);
  store.backstage = null;
});
