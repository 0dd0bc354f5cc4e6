/*
 * Draws every master of the registered stencils into a real page and measures the pictures,
 * expecting none to be empty or to run over its edge.
 */
import { beforeAll, expect, test } from 'vitest';
import { allStencils } from '../core/catalogue/catalogue.ts';
import { newDoc } from '../core/model/create.ts';
import { loadFonts } from '../core/text/fonts.ts';
import { themeOf } from '../core/theme/resolve.ts';
import '../library/stencils/index.ts';
import { masterPreview } from './master-preview.tsx';
import { svgText } from './svg-text.ts';

beforeAll(loadFonts);

test('pictures of masters are drawn whole', () => {
  const doc = newDoc();
  const theme = themeOf(doc);
  const size = 36;
  const masters = allStencils().flatMap(stencil => stencil.masters);
  // The pictures must be in the document, as getBBox needs them rendered.
  document.body.innerHTML = masters.map(master => svgText(masterPreview(doc, theme, master, size, 3))).join('');
  // What only the pointer finds is no part of the picture.
  for (const area of document.querySelectorAll('[fill=transparent][stroke=none]')) area.remove();
  const cut = [...document.querySelectorAll('svg')].flatMap((picture, i) => {
    const { x, y, width, height } = picture.getBBox();
    // Half a pixel of overrun is allowed: from -0.4 to 36.4 passes, to 36.6 fails.
    const whole = width > 0 && Math.min(x, y) >= -0.5 && Math.max(x + width, y + height) <= size + 0.5;
    // Pictures and masters are matched by their order.
    return whole ? [] : masters[i]!.id;
  });
  document.body.innerHTML = '';
  expect(cut).toEqual([]);
});
