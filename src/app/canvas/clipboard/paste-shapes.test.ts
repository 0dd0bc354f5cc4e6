/*
 * Runs pasteShapes against the real store and checks the shapes, page and toast that result. A
 * test puts a drawing into the store, copies from it, then changes what is there (another drawing,
 * a new page or another selection) and pastes. The copy has to be made before the drawing is
 * replaced, since selectionPayload reads the store. Whether the ids of document and page still
 * match those in the payload decides which rules apply: a new page in the same document keeps
 * hidden shapes, another document doesn't get them.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { newLayer, newPage } from '../../core/model/create.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { Doc, Page, RichText, Shape } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { shownWords } from '../../render/shown-words.ts';
import { copiedText } from './copied-text.ts';
import { pasteShapes } from './paste-shapes.ts';
import { parsePayload, selectionPayload } from './payload.ts';
import { pastes } from './system-clipboard.ts';

/**
 * The way through JSON and parsePayload is that of a real clipboard, so the payload shares no
 * objects with the store and survives setDoc. At least one id has to be on the page: without a
 * selection there is no payload.
 */
const copied = (...ids: string[]) => {
  store.select(ids);
  return parsePayload(JSON.stringify(selectionPayload()))!;
};

/**
 * Stays in the same document, so pasteShapes sees another page but no other drawing.
 */
const onNewPage = (page: Partial<Page> = {}) => {
  store.execDoc('Page', doc => void doc.pages.push(newPage(doc, 'Other', page)));
  store.setPage(store.doc.pages.at(-1)!.id);
};

/**
 * A text that consists of a field for its shape's size. That is what makes tellsLengths in
 * paste-scale.ts true for a shape.
 */
const field = (type: 'width' | 'height'): RichText => ({
  paras: [{ runs: [{ t: '', f: { type } }] }],
});

const shapes = (): Shape[] => Object.values(store.docPage.shapes);
const words = () => shapes().map(shape => shownWords(store.doc, store.docPage, shape));

// The store outlives a test, and with it the toast of the one before.
beforeEach(() => store.showToast(''));

describe('what tells its size', () => {
  const scale = { page: 1, drawing: 100, unit: 'in' };
  // The area unit is there because onScaleOf takes over the measures of a layout along with the
  // scale; undo has to remove both.
  const plan = () =>
    drawing({ s1: box(2, 2, 2, 1, { text: field('width') }) }, { scale, layout: { areaUnits: 'sqm' } });
  // The answer 0 is the first choice, with which the page takes over the scale of what is pasted.
  const message = vi.fn(async () => 0);

  // One row for each way through onScaleOf that ends in a common scale. In the last one both pages
  // have a scale, so the shapes are resized instead: from 1:100 to 1:50 the factor is 0.02 / 0.01
  // = 2, and the box of 2 by 1 inches becomes 4 by 2 on paper while its real width stays.
  test.each<[what: string, there: Doc, scale: Page['scale'], told: string | undefined, asked: number]>([
    ['gives an empty page its scale', drawing({}), scale, '', 0],
    ['and one with other things, and says so', drawing({ s9: box(8, 6) }), scale, 'drawn at 1:100 now', 0],
    ['but asks where others tell theirs', drawing({ s9: box(8, 6, 1, 1, { text: field('height') }) }), scale, '', 1],
    ['and keeps it on a plan', drawing({}, { scale: { ...scale, drawing: 50 } }), { ...scale, drawing: 50 }, '', 0],
  ])('%s', async (_, there, after, told, asked) => {
    setBridge({ message });
    message.mockClear();
    store.setDoc(plan());
    // What the box says of its width on its own plan, read before that drawing is replaced.
    const [said] = words();
    const payload = copied('s1');
    store.setDoc(there);
    await pasteShapes(payload);
    // Pasted shapes come last, behind those already on the page. The field is worked out anew
    // there, so equal words mean an equal real length.
    expect(words().at(-1)).toBe(said);
    expect(store.docPage.scale).toEqual(after);
    expect(store.toast?.text).toContain(told);
    expect(message).toHaveBeenCalledTimes(asked);
    // Scale, units, layout and shapes change within one step of the store, so a single undo has to
    // bring back the whole page.
    store.undo();
    expect(store.docPage).toEqual(there.pages[0]);
  });
});

test('what is pasted while a container is selected goes there, beside what that holds', async () => {
  const subnet = (members: string[]) => ({ cont: { kind: 'container' as const, members, heading: 'none' as const } });
  store.setDoc(
    drawing({
      a: box(2, 2, 3, 2, subnet(['one'])),
      b: box(6, 2, 3, 2, subnet(['two'])),
      one: box(2, 2, 1, 0.5, { memberOf: 'a' }),
      two: box(5.4, 1.6, 1, 0.5, { memberOf: 'b' }),
    }),
  );
  const payload = copied('one');
  store.select(['b']);
  await pasteShapes(payload);
  const { primary, docPage } = store;
  // Boxes are given by their middle: `two` ends at 5.4 + 0.5 = 5.9, and the copy begins at 6.6 -
  // 0.5 = 6.1, which leaves a gap of 0.2 inches.
  expect([primary!.memberOf, primary!.x, primary!.y]).toEqual(['b', expect.closeTo(6.6), expect.closeTo(1.5)]);
  expect(docPage.shapes.b!.cont!.members).toEqual(['two', primary!.id]);
  // A container that is copied itself isn't meant.
  const whole = copied('a');
  await pasteShapes(whole);
  expect(store.primary!.memberOf).toBeUndefined();
});

describe('layers', () => {
  // A group with one member on a hidden layer and one on a visible layer, which is also the active
  // one.
  const doc = () => {
    const made = drawing({
      code: box(0.5, 0.5, 0.5, 0.5, { layers: ['safe'], text: textOf('4711') }),
      desk: box(1.5, 0.5, 0.5, 0.5, { layers: ['desks'], text: textOf('Desk') }),
      room: group(4, 4, 2, 1, ['code', 'desk']),
    });
    made.pages[0]!.layers = [
      { ...newLayer('Safe'), id: 'safe', visible: false },
      { ...newLayer('Desks'), id: 'desks', color: '#ff0000', active: true },
    ];
    return made;
  };

  test('come along by name, with their settings', async () => {
    store.setDoc(doc());
    const payload = copied('room');
    // Has the name of a copied layer but another id and visibility. Merging the two would either
    // show the code or hide what is on the page's own layer.
    onNewPage({ layers: [{ ...newLayer('Safe'), id: 'own' }] });
    await pasteShapes(payload);
    const { layers } = store.docPage;
    expect(layers).toMatchObject([
      { id: 'own', name: 'Safe', visible: true },
      { id: 'safe', name: 'Safe', visible: false },
      { name: 'Desks', color: '#ff0000', active: false },
    ]);
    expect(words().filter(Boolean)).toEqual(['Desk']);
  });

  test('that are hidden tell nobody outside: neither the text nor another drawing', async () => {
    store.setDoc(doc());
    const payload = copied('room');
    expect(copiedText(payload)).toBe('Desk');
    store.setDoc(drawing({}));
    await pasteShapes(payload);
    // Searches the whole document, not just what is shown, as hidden text would otherwise travel
    // along unseen.
    expect(JSON.stringify(store.doc)).not.toContain('4711');
    expect(shapes()).toHaveLength(2);
    expect(store.toast?.text).toBe('A hidden shape stayed behind in the other drawing.');
  });
});

test('shapes look in another drawing as their style sheets made them look', async () => {
  const styles = [
    {
      id: 'title',
      name: 'Title',
      includes: { text: true, fill: true },
      style: { fill: { type: 'solid' as const, color: '#ffffff' }, char: { font: 'Arial' } },
    },
  ];
  const styleRefs = { text: 'title', fill: 'title' };
  store.setDoc({ ...drawing({ s1: box(2, 2, 1, 1, { styleRefs, text: textOf('A') }) }), styles });
  const payload = copied('s1');
  // The same id and name as the copied sheet, but blue and without a font: a mere reference by id
  // would change the look of the shape.
  const other = { ...styles[0]!, style: { fill: { type: 'solid' as const, color: '#0000ff' } } };
  store.setDoc({ ...drawing({}), styles: [other] });
  await pasteShapes(payload);
  const { fill, char } = effectiveStyle(store.doc, shapes()[0]!, themeOf(store.doc, store.docPage));
  expect([fill.color, char.font]).toEqual(['#ffffff', 'Arial']);
});

test('what is hidden on behalf of a shape goes along with it, but not with a card that is copied beside itself', async () => {
  store.setDoc(
    drawing({
      boss: box(2, 2, 1, 1, 'Boss'),
      team: box(2, 4, 1, 1, { text: textOf('Team'), hidden: true, callout: { target: 'boss' } }),
      lead: line('boss', 'team', { hidden: true }),
      other: box(8, 4, 1, 1, { hidden: true }),
      dotted: line('boss', 'other', { hidden: true }),
    }),
  );
  const payload = copied('boss');
  expect(copiedText(payload)).toBe('Boss');
  await pasteShapes(payload);
  // Five shapes were there, so on its own page the copy adds the card alone.
  expect(shapes()).toHaveLength(6);
  onNewPage();
  await pasteShapes(payload);
  // Team comes along as a callout of the card, but just one shape is selected: what only goes
  // along lies behind the first `chosen` ids of the payload's root.
  expect([store.sel.length, shapes().map(plainTextOf)]).toEqual([1, ['Boss', 'Team', '']]);
});

test('copies hide nothing on another page, unless somebody says where they belong', async () => {
  store.setDoc(drawing({ ann: box(4, 3), room: box(8, 3, 3, 3), desk: box(8, 3, 0.5, 0.5) }));
  const [card, desk] = [copied('ann'), copied('desk')];
  const placeOf = async (payload: typeof card, place = {}) => {
    store.setDoc({ ...drawing({ bob: box(4, 3), room: box(8, 3, 3, 3) }), id: 'other' });
    // Pastes are counted by document, page and distance, which are alike in these runs. Without
    // this a later run could be shifted as a repeated paste.
    pastes.clear();
    await pasteShapes(payload, place);
    return [store.primary!.x, store.primary!.y];
  };
  // The desk covers 0.25 of the room's 9 square inches, far below the share of 0.3 from which
  // hidesOthers would move it.
  expect(await placeOf(desk)).toEqual([8, 3]);
  expect(await placeOf(card, { inPlace: true })).toEqual([4, 3]);
  const [x, y] = (await placeOf(card)) as [number, number];
  // Ann would cover Bob fully. Moved by a whole width or height of such a box, she no longer
  // overlaps him.
  expect(Math.abs(x - 4) >= 1 || Math.abs(y - 3) >= 0.75).toBe(true);
});

test('what stays with the other drawing is told, and data shows as it did there', async () => {
  const items = (field: string) => ({
    g: { id: 'g', name: 'Data', items: [{ id: 'i', kind: 'text' as const, field }] },
  });
  const links = [{ id: 'l', sub: 'Cellar' }];
  const s1 = box(2, 2, 1, 1, { dlink: { rs: 'rs', row: '1' } as NonNullable<Shape['dlink']>, dg: 'g', links });
  store.setDoc({ ...drawing({ s1 }), dataGraphics: items('Cost') });
  const payload = copied('s1');
  store.setDoc({ ...drawing({}), dataGraphics: items('Owner') });
  for (const _ of [1, 2]) await pasteShapes(payload);
  const { dataGraphics } = store.doc;
  expect(shapes().map(({ dg }) => dataGraphics[dg!]!.items[0]!.field)).toEqual(['Cost', 'Cost']);
  // The id `g` is taken by another graphic, so the first paste adds one; the second paste has to
  // find that one again instead of adding a third.
  expect(Object.keys(dataGraphics)).toHaveLength(2);
  expect(store.toast?.text).toBe(
    'What you pasted is no longer linked to external data. Links to "Cellar" lead nowhere here.',
  );
});
