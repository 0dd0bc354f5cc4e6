/*
 * Checks the names by which shapes are spoken of, using one drawing whose shapes have titles,
 * plain text, alternative text, members or no words at all. Two generators stand in for a table
 * and a chart.
 */
import { expect, test } from 'vitest';
import { textOf } from '../model/rich-text.ts';
import { PATH_KIT } from '../presets/path-kit.ts';
import { GENERATORS } from '../registries/generators.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { ownWords, spokenKind, spokenName } from './spoken-name.ts';

test('shapes are known by their words, and without any by their kind', () => {
  // The title comes second in the list, so simply taking the first item would give "id" instead of
  // "Customer".
  GENERATORS.spokenTable = (_, w, h) => ({
    paths: [{ segs: PATH_KIT.rect(0, 0, w, h), fill: true, stroke: true, tone: 'norm' }],
    text: { l: 0, t: 0, r: w, b: h },
    handles: [],
    cxn: [],
    extra: {
      items: [
        { x: 0, y: 1, w, h: 0.2, text: 'id', size: 8 },
        { x: 0, y: 0, w, h: 0.2, text: 'Customer', size: 8, isTitle: true },
      ],
    },
  });
  // These items have no title. On a group with members that ends the search, so Chart.4 is called
  // neither "Dec 27" nor "ID" after its cell.
  GENERATORS.spokenScale = (...args) => {
    const table = GENERATORS.spokenTable!(...args);
    return { ...table, extra: { items: [{ x: 0, y: 0, w: 1, h: 0.2, text: 'Dec 27', size: 8 }] } };
  };
  const doc = drawing({
    table: box(1, 1, 1, 1, { geom: { t: 'gen', g: 'spokenTable' } }),
    order: box(4, 1, 1, 1, 'Take\n order'),
    told: box(7, 1, 1, 1, { alt: { title: 'A gate', desc: 'Open' } }),
    'Desk.3': box(7, 3, 1, 1, { alt: { title: 'Desk' }, text: textOf('Ann') }),
    inner: box(0.5, 0.5, 0.5, 0.5, 'Pump'),
    both: group(4, 5, 2, 2, ['inner']),
    cell: box(0.5, 0.5, 0.5, 0.5, 'ID'),
    'Chart.4': group(1, 5, 2, 2, ['cell'], { geom: { t: 'gen', g: 'spokenScale' } }),
    'Box.7': box(7, 5),
    joins: line('table', 'order'),
    yes: line('order', 'Box.7', { text: textOf('Yes') }),
  });
  const page = doc.pages[0]!;
  // Members are not in the root, so eleven shapes give nine names.
  const names = page.root.map(id => spokenName(doc, page, page.shapes[id]!));
  expect(names).toEqual([
    'Customer',
    'Take order',
    'A gate',
    'Ann',
    'Pump',
    'Chart',
    'Box',
    'Connector from Customer to Take order',
    'Yes',
  ]);
  expect(ownWords(doc, page, page.shapes['Box.7']!)).toBe('');
  // The line is named by its text, but its kind still tells both ends; the wordless Box.7 appears
  // there by its kind.
  expect(spokenKind(doc, page, page.shapes.yes!)).toBe('Connector from Take order to Box');
});
