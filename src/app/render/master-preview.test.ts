/*
 * Compares the SVG text of masters within each stencil and expects only the listed pairs to be
 * identical.
 */
import { expect, test } from 'vitest';
import { allStencils } from '../core/catalogue/catalogue.ts';
import { newDoc } from '../core/model/create.ts';
import { themeOf } from '../core/theme/resolve.ts';
import '../library/stencils/index.ts';
import { masterPreview } from './master-preview.tsx';
import { svgText } from './svg-text.ts';

test('the masters of a stencil look different', () => {
  const doc = newDoc();
  const theme = themeOf(doc);
  const alike = allStencils().flatMap(({ id, masters }) => {
    // A new map for each stencil, so equal pictures in different stencils don't count.
    const seen = new Map<string, string>();
    return masters.flatMap(master => {
      // The ids in a picture contain the master's own id, which would make all pictures with ids
      // differ.
      const picture = svgText(masterPreview(doc, theme, master, 36, 3)).replaceAll(
        `pv-${master.id.replace(/\W/g, '')}`,
        '',
      );
      const twin = seen.get(picture);
      // The latest name replaces the earlier one, so three equal masters give A = B and B = C.
      seen.set(picture, master.name);
      return twin ? `${id}: ${twin} = ${master.name}` : [];
    });
  });
  // These differ in what they do, or in what they are used and written on for.
  expect(alike).toEqual([
    'connectors: Straight connector = Arrow',
    'ce: Primary Cause = Secondary Cause',
    'chen: Attribute = Composite Attribute',
    'wfControls: Button = Toggle Button',
    'processPipelines: Future Line = Electric Signal',
  ]);
});
