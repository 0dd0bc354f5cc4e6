/*
 * Compares the path of a selection outline with the path that the renderer draws for the same
 * line, as exact strings, so that the two ways of building it cannot drift apart.
 */
import { h } from 'preact';
import { renderToString } from 'preact-render-to-string';
import { expect, test } from 'vitest';
import { scaleMatrix } from '../../core/geometry/matrix.ts';
import { segsToPath } from '../../core/geometry/path.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { PPI } from '../../core/view/units.ts';
import { renderContext } from '../../render/context.ts';
import { connectorPath } from '../../render/line.tsx';
import { SelectionOutlines } from './selection.tsx';

test('the outline of a selected line follows it as it is drawn', () => {
  const doc = drawing({
    a: box(2, 2, 1, 1),
    b: box(5, 4, 1, 1),
    straight: line('a', 'b'),
    curved: line('a', 'b', { conn: { route: 'curved' } }),
    arc: line([1, 6], [3, 7], { arc: 0.3 }),
  });
  const page = doc.pages[0]!;
  // The whole page counts as near; otherwise an outline could be skipped as out of sight.
  const near = { x: 0, y: 0, w: page.w, h: page.h };
  for (const id of ['straight', 'curved', 'arc']) {
    // One id at a time, since the outlines of several lines are joined into one path.
    const drawn = segsToPath(connectorPath(renderContext(doc, page), page.shapes[id]!), scaleMatrix(PPI));
    expect(renderToString(h(SelectionOutlines, { page, ids: [id], near }))).toContain(`d="${drawn}"`);
  }
});
