/*
 * Checks the sample drawings of all offered templates: their shapes must lie within the page, and
 * their texts must pass the spelling checker. The samples are listed once as the module loads, one
 * entry for each starter of a template, and both checks make their drawings afresh from that list.
 */
import { readFileSync } from 'node:fs';
import { loadModule } from 'hunspell-asm';
import { expect, test } from 'vitest';
import { rectInside } from '../core/geometry/rect.ts';
import { shapeBounds } from '../core/model/frame.ts';
import { paraText } from '../core/model/rich-text.ts';
import '../library/stencils/index.ts';
import { offeredTemplates, TEMPLATES } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { startersOf } from '../library/templates/template.ts';
import { createChecker } from '../speller/engine/checker.ts';
import { scanWords } from '../speller/engine/scan-words.ts';
import { skipsSpelling } from '../speller/skipped.ts';

// Loaded for effect only, and before the list of samples is built from the starters.
import.meta.glob('../{data,solutions,schedule}/**/starters.ts', { eager: true });

test('all templates are offered', () => expect(offeredTemplates()).toHaveLength(TEMPLATES.length));

const samples = offeredTemplates().flatMap(template =>
  startersOf(template).map(({ name }, i) => [template.name, name, template, i] as const),
);
test.each(samples)('%s, %s, fits on its page', (_, _name, template, i) => {
  // Each sample is made in both unit systems, since a layout may fit one page size and not the
  // other.
  for (const units of ['us', 'metric'] as const) {
    const page = makeFromTemplate(template, units, i).pages[0]!;
    const paper = { x: 0, y: 0, w: page.w, h: page.h };
    const outside = page.root.filter(id => !rectInside(shapeBounds(page, page.shapes[id]!), paper));
    // Names the shapes that stick out, and asks for more than one shape at the top level, as an
    // empty page would fit trivially.
    expect([outside.map(id => page.shapes[id]!.name), page.root.length > 1]).toEqual([[], true]);
  }
});

test('no word of a sample drawing is marked as misspelt', async () => {
  const read = (path: string) => readFileSync(new URL(path, import.meta.url));
  const checker = createChecker(await loadModule(), {
    code: 'en-US',
    aff: read('../../../node_modules/dictionary-en/index.aff'),
    dic: read('../../../node_modules/dictionary-en/index.dic'),
    more: [read('../speller/words/extra.dic')],
    words: [],
  });
  const options = { upper: true, numbers: true, internet: true, repeated: true };
  // Each paragraph is scanned by itself, and a marked word is reported with the name of its
  // template.
  const marked = samples.flatMap(([name, , template, i]) =>
    makeFromTemplate(template, 'us', i)
      .pages.flatMap(({ shapes }) => Object.values(shapes))
      .filter(shape => !skipsSpelling(shape))
      .flatMap(({ text }) => text?.paras ?? [])
      .flatMap(para => scanWords(paraText(para), options, checker))
      .map(({ word }) => `${name}: ${word}`),
  );
  expect(marked).toEqual([]);
});
