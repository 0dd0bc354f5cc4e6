/*
 * Makes a drawing from each starter of each offered template and expects the accessibility check
 * to find nothing; a failure lists template, starter and issue.
 */
import { expect, test } from 'vitest';
import '../library/stencils/index.ts';
import { offeredTemplates } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { startersOf } from '../library/templates/template.ts';
import { accessibilityIssues } from '../shell/families/accessibility.ts';

// Nothing is taken from these modules; the eager import runs them before the test asks for
// templates.
import.meta.glob('../{data,dialogs,exchange,schedule,solutions}/**/index.ts', { eager: true });

test('all letters of the sample drawings can be read, all symbols have words, and their order makes sense', () => {
  const found = offeredTemplates().flatMap(template =>
    startersOf(template).flatMap(({ name }, i) =>
      accessibilityIssues(makeFromTemplate(template, 'us', i)).map(({ text }) => `${template.name}, ${name}: ${text}`),
    ),
  );
  expect(found).toEqual([]);
});
