/*
 * Checks how templates become drawings: page setup, starter diagrams, the builder's placing of
 * shapes, and the catalogue with its lookup rules. Most tests derive a template from a catalogue
 * entry, make a document from it and look at its first page. The catalogue and the registry of
 * added starters are shared between the tests, so a test that adds a template removes it again at
 * its end.
 */
import { expect, test } from 'vitest';
import { pageScaleFactor } from '../../core/model/page-scale.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { edit } from '../../core/testing/edit.ts';
import type { Doc } from '../../core/types/index.ts';
import { fmtLen } from '../../core/view/units.ts';
import { STENCIL_ORDER } from '../stencils/order.ts';
import '../stencils/index.ts';
import { addTemplates, offeredTemplates, TEMPLATES, templateById } from './catalogue.ts';
import { makeFromTemplate } from './new-drawing.ts';
import { StarterBuilder } from './starter-builder.ts';
import { addStarters, startersOf, type Template } from './template.ts';

const pageOf = (doc: Doc) => doc.pages[0]!;

test('a drawing without a template is an empty landscape page with its stencils', () => {
  const us = makeFromTemplate();
  expect(pageOf(us)).toMatchObject({ w: 11, h: 8.5, units: 'in', shapes: {}, root: [] });
  // The print paper keeps its upright size of 8.5 by 11 and is marked as landscape, while the page
  // itself has the sides swapped.
  expect(pageOf(us).print).toMatchObject({ paper: 'Letter', w: 8.5, h: 11, landscape: true, fit: 'actual' });
  expect(us).toMatchObject({ template: 'blank', stencils: ['basic', 'arrows'], solutions: [] });
  // Page sizes stay in inches even when the display unit is mm: 11.693 by 8.268 is A4 lying on its
  // side.
  expect(pageOf(makeFromTemplate(undefined, 'metric'))).toMatchObject({ w: 11.693, h: 8.268, units: 'mm' });
});

test('paper, scale and units come from the template', () => {
  const scale = { page: 0.25, drawing: 1, unit: 'ft' };
  const plan: Template = { ...templateById('basic'), landscape: false, paper: 'Tabloid', scale };
  const doc = makeFromTemplate(plan, 'us');
  expect(pageOf(doc)).toMatchObject({ w: 11, h: 17, units: 'ft', scale });
  // The scale must be equal but not the same object, or a change in one drawing would reach the
  // template.
  expect(pageOf(doc).scale).not.toBe(scale);
  expect(pageOf(doc).print).toMatchObject({ paper: 'Tabloid', landscape: false });
  // An explicit unit wins over the scale's "ft", and a paper name that is not known does not stop
  // the drawing from being made.
  expect(pageOf(makeFromTemplate({ ...plan, units: 'm', paper: 'Napkin' })).units).toBe('m');
});

// Imperial scales move to a round metric ratio: a quarter inch to the foot is 1:48 and becomes
// 1:50, an inch to ten feet is 1:120 and becomes 1:200, and 1:10 stays. One page inch then stands
// for 2.54 cm times the ratio, so 1.27 m at 1:50.
test.each([
  ['a plan', { page: 0.25, drawing: 1, unit: 'ft' }, '1.27 m', 50],
  ['a site', { page: 1, drawing: 10, unit: 'ft' }, '5.08 m', 200],
  ['a rack', { page: 1, drawing: 10, unit: 'in' }, '25.4 cm', 10],
])('who works in metres gets %s in a metric scale', (_, scale, inch, ratio) => {
  const page = pageOf(makeFromTemplate({ ...templateById('basic'), scale }, 'metric'));
  expect(fmtLen(page, 1)).toBe(inch);
  expect(1 / pageScaleFactor(page)).toBeCloseTo(ratio);
});

test('a starter drawing is laid out when it is asked for, its connectors routed', () => {
  const page = pageOf(makeFromTemplate(templateById('basic'), 'us', true));
  const shapes = Object.values(page.shapes);
  // The title and four steps come first; the three empty texts belong to the connectors between
  // the steps.
  expect(shapes.map(plainTextOf)).toEqual(['Basic Diagram', 'Idea', 'Plan', 'Build', 'Launch', '', '', '']);
  expect(shapes[5]).toMatchObject({ begin: { x: 2.8, y: 3.375 }, end: { x: 4.6, y: 3.375 } });
  // Neither a refusal nor an index beyond the list of starters places anything.
  for (const starter of [false, 5])
    expect(pageOf(makeFromTemplate(templateById('basic'), 'us', starter)).root).toEqual([]);
  expect(pageOf(makeFromTemplate(templateById('blank'), 'us', true)).root).toEqual([]);
});

test('the wires of a circuit stay level and upright when a device moves', () => {
  const { shapes } = edit(makeFromTemplate(templateById('electrical'), 'us', true), (_, page) => {
    Object.values(page.shapes).find(({ name }) => name === 'Resistor')!.y -= 1;
  });
  const routes = Object.values(shapes).flatMap(({ route }) => (route ? [route] : []));
  // A segment is level or upright when one of its two differences is zero, so their product must
  // be almost zero. The first point has no predecessor and is skipped.
  const slanted = routes.filter(route =>
    route.some(({ x, y }, i) => i > 0 && Math.abs((x - route[i - 1]!.x) * (y - route[i - 1]!.y)) > 1e-6),
  );
  // The number of routes is checked too, since an empty list of slanted ones would also result
  // from having no routes.
  expect([routes.length, slanted]).toEqual([4, []]);
});

test('what is placed takes its text, size and data from the starter where it says so', () => {
  const b = new StarterBuilder(makeFromTemplate());
  const step = b.add('flow.process', 1, 1, 'Pay', { data: { Owner: 'Ann', Colour: 'red' } });
  // "Colour" is left out of the result because data goes only into fields that the master has;
  // fields without a value are filtered away here.
  expect(step.data!.flatMap(({ key, value }) => (value ? [[key, value]] : []))).toEqual([['Owner', 'Ann']]);
  expect(b.text(1, 1, 'Title', 24, 5)).toMatchObject({ w: 5, h: 0.8, style: { char: { size: 24, bold: false } } });
  // The string has 87 characters and the tip holds 92, so the builder adds five of its own.
  const tip = b.tip(
    1,
    1,
    'Point to a shape and click one of its blue arrows to add the next step, already joined.',
    3.2,
  );
  expect([plainTextOf(tip).length, tip.h]).toEqual([92, 0.715]);
  expect(plainTextOf(b.connect(step, tip, 'Yes'))).toBe('Yes');
  expect(() => b.add('flow.nothing', 1, 1)).toThrow('Unknown master flow.nothing');
});

test('templates are found by id, and an id is taken only once', () => {
  // An id that is empty, unknown or in the wrong case falls back to the blank template.
  expect(['', 'Blank', 'nothing'].map(id => templateById(id).id)).toEqual(['blank', 'blank', 'blank']);
  const basic = templateById('basic');
  const count = TEMPLATES.length;
  const mine = { ...basic, id: 'mine' };
  // Of these three just the second gets in: the first has an id from the catalogue, the third
  // repeats one added in the same call.
  addTemplates([{ ...basic, name: 'Other' }, mine, { ...mine, name: 'Other' }]);
  expect([TEMPLATES.length, templateById('basic'), TEMPLATES.at(-1)]).toEqual([count + 1, basic, mine]);
  // Removes the entry from the shared list; this relies on it being the last one.
  TEMPLATES.pop();
  expect(startersOf(basic).map(({ name }) => name)).toEqual(['Starter diagram']);
});

test('starter drawings that a diagram type lays out itself join those of the template', () => {
  const mine: Template = { ...templateById('flowchart'), id: 'mine' };
  // The registration stays in place after the test, but reaches only templates with the id "mine".
  addStarters('mine', [{ name: 'More', build: b => b.text(1, 1, 'Mine') }]);
  const names = ['Starter diagram', 'Approval process', 'Troubleshooting guide', 'More'];
  expect(startersOf(mine).map(({ name }) => name)).toEqual(names);
  // A number picks a starter by its index, and 3 is the added one, as the template's own starters
  // come before it.
  expect(Object.values(pageOf(makeFromTemplate(mine, 'us', 3)).shapes).map(plainTextOf)).toEqual(['Mine']);
});

test('a template is offered that is blank or has a starter drawing', () => {
  // The basic template has no further starters, so without this one it has nothing to show and is
  // held back.
  const nothing: Template = { ...templateById('basic'), id: 'nothing', starter: undefined };
  addTemplates([nothing]);
  expect(offeredTemplates()[0]!.id).toBe('blank');
  expect(offeredTemplates()).not.toContain(nothing);
  TEMPLATES.pop();
});

test('the gallery begins with the general templates, and each names stencils of the catalogue', () => {
  const known = STENCIL_ORDER.map(([id]) => id as string);
  // Collects the unknown ids instead of a yes or no, so that a failure names them.
  expect(TEMPLATES.flatMap(({ stencils }) => stencils.filter(id => !known.includes(id)))).toEqual([]);
  expect(TEMPLATES.filter(({ featured }) => featured).map(({ id }) => id)).toEqual(
    'blank basic flowchart cff org brainstorm timeline network erd'.split(' '),
  );
});
