/*
 * Edits to protected shapes must leave those shapes as they were while the rest of the same edit
 * goes through. One store is refilled with a small drawing before each test. Recipes run through
 * `exec`, `execDoc` or `preview`, and the tests compare the shapes before and after and read the
 * toast that gives the reason. The last group turns from protected shapes and locked layers to the
 * protection of parts of the document.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { newLayer } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import { deleteShapes } from '../pages/delete.ts';
import { groupShapes } from '../pages/group.ts';
import { moveShapes } from '../pages/move.ts';
import { clearLocalStyles, setCharStyle, setFillStyle } from '../pages/style.ts';
import { box, drawing, group, line } from '../testing/drawing.ts';
import { faults } from '../testing/random.ts';
import type { Doc, DocProtection } from '../types/index.ts';
import { EditorStore, type Recipe } from './store.ts';

const store = new EditorStore();
/**
 * The id `lock` names both this layer and a shape: `layers: ['lock']` means the layer, while
 * `line('lock', 'free')` and the recipes mean the shape.
 */
const LOCKED = { ...newLayer('Locked'), id: 'lock', lock: true };
/**
 * The group is left out, but its member `inner` is in, so that edits reach a shape whose lock
 * comes only from its parent.
 */
const EVERYTHING = ['free', 'text', 'format', 'lock', 'inner', 'line'];

beforeEach(() => {
  // A fill of their own gives the boxes something to lose when local styles are cleared. The line
  // gets none, which is why "no format" doesn't list it as changed.
  const style = { fill: { type: 'solid', color: '#123456' } } as const;
  store.setDoc(
    drawing(
      {
        lock: box(1, 1, 1, 1, { layers: ['lock'], text: textOf('on a layer'), style }),
        free: box(3, 1, 1, 1, { text: textOf('free'), style }),
        text: box(5, 1, 1, 1, { prot: { text: true }, text: textOf('text'), style }),
        format: box(7, 1, 1, 1, { prot: { format: true }, text: textOf('format'), style }),
        inner: box(0.5, 0.5, 1, 1, { style }),
        group: group(3, 4, 1, 1, ['inner'], { layers: ['lock'] }),
        line: line('lock', 'free'),
      },
      { layers: [LOCKED] },
    ),
  );
  // The store outlives each test, so a toast left by an earlier one would spoil the case that
  // expects none.
  store.toast = null;
});

/** The shapes that an edit changed, by the user's hand or of itself. */
function changedBy(recipe: Recipe, ofItself = false): string[] {
  // Shapes are compared by identity, so an edit must keep the very object of a shape it leaves
  // alone. A deleted shape counts as changed, since its id then gives undefined; an added one
  // isn't looked for.
  const before = store.docPage.shapes;
  store.exec('Edit', recipe, { ofItself });
  const { shapes } = store.docPage;
  expect(faults(store.docPage)).toEqual([]);
  return Object.keys(before).filter(id => shapes[id] !== before[id]);
}

// @ts
const write =
  (ids: string[]): Recipe =>
  (_, page) => {
    for (const id of ids) page.shapes[id]!.text = textOf('new');
  };

/**
 * Title, recipe, and the ids expected to change. In "another place" the recipe doesn't name
 * `line`, yet it changes because its end is glued to `free`, which moves; `lock` and `group` stay.
 */
const edits: [string, Recipe, string[]][] = [
  ['other words', write(EVERYTHING), ['free', 'format', 'line']],
  ['a format', (_, page) => setFillStyle(page, EVERYTHING, { type: 'none' }), ['free', 'text', 'line']],
  ['the format of the words', (_, page) => setCharStyle(page, EVERYTHING, { bold: true }), ['free', 'text', 'line']],
  ['no format', (_, page) => clearLocalStyles(page, EVERYTHING), ['free', 'text']],
  ['another place', (_, page) => moveShapes(page, ['free', 'lock', 'group'], 0, 1), ['free', 'line']],
  ['deleting', (_, page) => deleteShapes(page, ['lock', 'free', 'inner'], { connectors: false }), ['free', 'line']],
];

test.each(edits)('protected shapes stay as they are: %s', (_, recipe, changed) => {
  expect(changedBy(recipe).sort()).toEqual([...changed].sort());
});

// With `ofItself` the same recipe that changed three shapes above changes all six, those of the
// locked layer included.
test('what the drawing does of itself is not held up', () => {
  expect(changedBy(write(EVERYTHING), true)).toHaveLength(EVERYTHING.length);
  expect(changedBy((_, page) => deleteShapes(page, ['lock'], { ofItself: true }), true)).toContain('lock');
});

test('shapes of a locked layer that were deleted keep their places', () => {
  const { root } = store.docPage;
  store.exec('Delete', (_, page) => deleteShapes(page, ['group', 'lock', 'text']));
  // Only `text` leaves, as its protection covers words and not deletion. Comparing the whole list
  // also proves that the order of the kept shapes is the same.
  expect(store.docPage.root).toEqual(root.filter(id => id !== 'text'));
  expect(store.docPage.shapes.line?.conn?.begin?.shape).toBe('lock');
});

test.each<[string, Recipe, string]>([
  ['a locked layer', (_, page) => moveShapes(page, ['lock'], 1, 0), 'This shape is on a locked layer.'],
  ['a group', (doc, page) => void groupShapes(doc, page, ['lock', 'free']), 'This shape is on a locked layer.'],
  ['words', write(['text']), 'This shape is protected from text editing.'],
  ['a format', (_, page) => clearLocalStyles(page, ['format']), 'This shape is protected from formatting.'],
])('an edit of which nothing is left says why: %s', (_, recipe, why) => {
  // A refused edit must also add no undo step, or Undo would seem to do nothing.
  expect([changedBy(recipe), store.toast?.text, store.canUndo]).toEqual([[], why, false]);
});

test('a layer is unlocked, and a protection is lifted', () => {
  store.exec('Layer', (_, page) => Object.assign(page.layers[0]!, { lock: false }));
  store.exec('Protection', (_, page) => void delete page.shapes.text!.prot);
  expect(changedBy(write(['lock', 'text']))).toEqual(['lock', 'text']);
});

test('a drag leaves shapes of a locked layer behind', () => {
  // Both boxes start at y = 1 and are moved by 1: `free` ends at 2, `lock` stays at 1.
  store.preview((_, page) => moveShapes(page, ['lock', 'free'], 0, 1));
  store.commitPreview('Move');
  expect([store.docPage.shapes.lock?.y, store.docPage.shapes.free?.y]).toEqual([1, 2]);
});

test.each([
  ['free', null],
  ['text', 'This shape is protected from text editing.'],
  ['lock', 'This shape is on a locked layer.'],
  ['inner', 'This shape is on a locked layer.'],
])('a text that the user can’t edit is not opened: %s', (id, why) => {
  // Closes what an earlier case may have left open, so that an undefined id after a refusal comes
  // from the refusal.
  store.set('editing', null);
  store.set('editing', { id });
  expect([store.editing?.id, store.toast?.text]).toEqual(why ? [undefined, why] : [id, undefined]);
});

test('new shapes join no locked layer', () => {
  // The layer is made active while still locked. The copy of `free` brings no layers of its own,
  // so any found afterwards would have come from the active layer.
  store.exec('Layer', (_, page) => Object.assign(page.layers[0]!, { active: true }));
  store.exec('Draw', (_, page) => {
    page.shapes.new = { ...page.shapes.free!, id: 'new' };
    page.root.push('new');
  });
  expect(store.docPage.shapes.new?.layers).toBeUndefined();
});

describe('Protect Document', () => {
  const setPart = (protect: DocProtection) => store.execDoc('Protect Document', doc => Object.assign(doc, { protect }));
  const theme = (doc: Doc) => Object.assign(doc.theme, { variant: 2 });
  const master = (doc: Doc) => Object.assign(doc.masters.m!, { name: 'Other' });
  const back = (doc: Doc) => Object.assign(doc.pages[1]!, { w: 3 });
  const move = (doc: Doc) => moveShapes(doc.pages[0]!, ['free'], 1, 0);

  test('leaves comments on protected shapes to everybody', () => {
    setPart({ shapes: true });
    expect(store.exec('New Comment', (_, page) => Object.assign(page.shapes.free!, { comments: 1 }))).toBe(true);
  });

  test.each<[keyof DocProtection, string, (doc: Doc) => unknown, (doc: Doc) => unknown]>([
    ['styles', 'styles', theme, move],
    ['shapes', 'shapes', move, theme],
    ['backgrounds', 'backgrounds', back, move],
    ['masters', 'master shapes', master, move],
  ])('%s', (part, name, forbidden, allowed) => {
    // The master and the background page are added before the protection is set, so that it can't
    // hold them up.
    store.execDoc('Insert', doc => {
      doc.masters.m = { id: 'm', name: 'M' } as Doc['masters'][string];
      doc.pages.push({ ...store.docPage, id: 'back', name: 'Back', bg: true, shapes: {}, root: [] });
    });
    setPart({ [part]: true });
    expect(store.execDoc('Edit', forbidden)).toBe(false);
    expect(store.toast?.text).toBe(
      `The ${name} of this drawing are protected. Protect Document on the Review tab lets you change them.`,
    );
    expect(store.execDoc('Edit', allowed)).toBe(true);
    // An empty protection replaces the former one whole. The edit refused before now passes, which
    // shows that the protection alone had stopped it.
    setPart({});
    expect(store.execDoc('Edit', forbidden)).toBe(true);
  });
});

test('what a protected shape was to be made from is no edit by itself', () => {
  const { doc } = store;
  store.exec('Change Shape', (draft, page) => {
    draft.masters.new = { id: 'new', name: 'New', kind: 'shape', w: 1, h: 1, geom: { t: 'none' } };
    page.shapes.lock!.master = 'new';
  });
  // The same document object means that the new master was dropped along with the refused change
  // to `lock`, instead of staying behind unused.
  expect(store.doc).toBe(doc);
  expect(store.toast?.text).toBe('This shape is on a locked layer.');
});
