/*
 * Drives an EditorStore through edits, previews, undo, documents sent from another window and
 * loading, and checks the state that is left. Before each test a new store gets a one-page drawing
 * with the shapes a and b, and a counter listens for its notices. Edits mostly go in through the
 * small recipe maker below, so that a step can be read off the x of shape a. Many checks compare
 * documents by identity, not by value, because the store itself tells by identity whether a
 * drawing is dirty and whether an edit changed it. Slots and load hooks belong to modules, not to
 * a store, so a new store doesn't reset them.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { newPage } from '../model/create.ts';
import { textOf } from '../model/rich-text.ts';
import { deleteShapes } from '../pages/delete.ts';
import { docLoadHooks } from '../registries/hooks.ts';
import { slots } from '../slots.ts';
import { box, drawing, group } from '../testing/drawing.ts';
import type { Doc } from '../types/index.ts';
import { deepCopy } from '../update.ts';
import { DEFAULT_SETTINGS, settingsFrom } from './settings.ts';
import { EditorStore } from './store.ts';

let store: EditorStore;
let heard = 0;
/**
 * Gives back nothing, so a step made with it keeps the selection as it was, unless the caller
 * passes one.
 */
const move = (by: number) => (_: Doc, page: Doc['pages'][0]) => {
  page.shapes.a!.x += by;
};

beforeEach(async () => {
  store = new EditorStore();
  store.setDoc(drawing({ a: box(1, 1), b: box(4, 1) }));
  // Notices go out after the current turn. Waiting here lets the one for setDoc pass before the
  // count starts.
  await Promise.resolve();
  heard = 0;
  store.subscribe(() => heard++);
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

describe('a step', () => {
  test('that changes nothing leaves no trace', async () => {
    store.select(['a']);
    await Promise.resolve();
    heard = 0;
    // The recipe asks for b, but exec returns as soon as the document is still its base, before it
    // looks at the selection. So a stays selected.
    expect(store.exec('Move', () => ['b'])).toBe(false);
    await Promise.resolve();
    expect([store.canUndo, store.dirty, store.sel, heard]).toEqual([false, false, ['a'], 0]);
  });

  test('selects what its recipe gives and the page has', () => {
    store.exec('Move', (doc, page) => {
      // Without a real change exec would return false and leave the selection alone, whatever ids
      // the recipe gave.
      move(1)(doc, page);
      return ['b', 's99'];
    });
    expect(store.sel).toEqual(['b']);
  });

  test('that fails changes nothing and says why', () => {
    const { doc } = store;
    const failed = store.exec('Group', (draft, page) => {
      // The draft is already changed when the error comes. exec catches it before it assigns the
      // document, so the half-done edit is dropped with the draft.
      move(1)(draft, page);
      throw new Error('no room');
    });
    expect([failed, store.doc]).toEqual([false, doc]);
    expect(store.toast).toMatchObject({ text: "Couldn't group: no room", kind: 'error' });
  });
});

test('a shape that was made for nothing leaves neither steps nor a moved view', () => {
  const { scroll, docPage } = store;
  store.exec('Text', (_, page) => {
    // At x = -2 the shape lies left of the page, which therefore grows on that side and takes the
    // view along.
    page.shapes.new = box(-2, 3)('new', page);
    page.root.push('new');
  });
  expect(store.scroll.x).toBeGreaterThan(scroll.x);
  store.exec('Edit Text', (_, page) => deleteShapes(page, ['new']));
  // The last two steps go only because the document before the first lacks the shape and the one
  // before the second holds it. They are taken back newest first, each with its own shift of the
  // view.
  store.forgetShape('new');
  expect([store.scroll, store.canUndo, store.docPage]).toEqual([scroll, false, docPage]);
});

// The limit is held between 1 and 200, and 0 counts as not set, which gives 100. The 205 steps are
// more than the highest limit, so each row has to drop some.
test.each([
  [3, 3],
  [0, 100],
  [500, 200],
])('with %i undo levels %i steps are kept, remote ones too', (levels, kept) => {
  store.settings.undoLevels = levels;
  for (let i = 0; i < 205; i++) store.exec('Move', move(1));
  store.applyRemote(structuredClone(store.doc), 'Remote', { dirty: false, path: null, name: 'x' });
  expect(store.undoStack).toHaveLength(kept);
});

test('what another window undoes and redoes is undone and redone here', () => {
  store.exec('Move', move(1));
  const moved = store.doc;
  store.exec('Move', move(1));
  const remote = (doc: Doc) => store.applyRemote(structuredClone(doc), 'Move', { dirty: true, path: null, name: 'x' });
  const end = store.doc;
  // The newest undo entry holds an equal document, so the store takes it as an undo made
  // elsewhere: the entry moves to the redo stack and its own document is shown, not the clone.
  // Sending the end state then matches the redo stack in the same way.
  remote(moved);
  expect([store.doc === moved, store.undoStack.length, store.canRedo]).toEqual([true, 1, true]);
  remote(end);
  expect([store.doc === end, store.undoStack.length, store.canRedo]).toEqual([true, 2, false]);
  remote(moved);
  store.undo();
  expect(store.canUndo).toBe(false);
});

test('a drawing is clean again when undo leads back to what was saved', () => {
  store.exec('Move', move(1));
  expect(store.dirty).toBe(true);
  // Asking for more steps than there are stops at the empty stack. The entry holds the very object
  // that was noted as saved, so the drawing is clean again.
  store.undo(5);
  expect([store.dirty, store.canUndo]).toEqual([false, false]);
  store.redo();
  expect([store.dirty, store.undoLabel]).toEqual([true, 'Move']);
});

test('undo leads back to a page that was deleted meanwhile', () => {
  store.execDoc('Page', doc => void doc.pages.push({ ...deepCopy(doc.pages[0]!), id: 'pg2' }), {
    pageId: 'pg2',
  });
  store.exec('Move', move(1));
  store.execDoc('Delete', doc => void doc.pages.pop());
  expect(store.pageId).not.toBe('pg2');
  // The entry for the deletion remembers the page that was current before it, so undo goes back to
  // pg2. The two further undos take away that page too, and the first one is left to show.
  store.undo();
  expect(store.pageId).toBe('pg2');
  store.undo(2);
  expect(store.pageId).toBe(store.doc.pages[0]!.id);
});

test('a preview starts from the same drawing each time and becomes one step', () => {
  const committed: string[] = [];
  // The failing hook comes first on purpose: the next one must still be told.
  store.afterCommit.push(() => {
    throw new Error('a hook fails');
  });
  store.afterCommit.push((label, sel) => void committed.push(label, ...sel));
  // Each preview starts from the committed document, so a ends at 1 + 3 = 4 and not at 1 + 1 + 2 +
  // 3 = 7.
  for (const by of [1, 2, 3]) store.preview(move(by));
  const shown = store.doc;
  store.preview(move(3));
  // An equal preview keeps the shown object, so views that compare by identity have nothing to
  // draw.
  expect(store.doc).toBe(shown);
  store.commitPreview('Move', ['a']);
  expect(store.docPage.shapes.a!.x).toBe(4);
  expect(store.undoLabels()).toEqual(['Move']);
  expect(committed).toEqual(['Move', 'a']);
  store.preview(move(9));
  store.cancelPreview();
  expect([store.docPage.shapes.a!.x, store.undoStack.length]).toEqual([4, 1]);
});

test('what is dragged away and back again, but for rounding, leaves no step', () => {
  const { doc } = store;
  store.preview(move(3));
  // The remaining 1e-12 is far below the tolerance of 1e-7, so the commit puts the base object
  // back. The selection is still set, since that doesn't depend on a change.
  store.preview(move(1e-12));
  store.commitPreview('Move', ['a']);
  expect([store.doc === doc, store.canUndo, store.dirty, store.sel]).toEqual([true, false, false, ['a']]);
});

test('what is deleted while it is dragged is not selected afterwards', () => {
  store.preview(move(1));
  // exec cancels the running preview first, so the deletion works on the committed document. The
  // next preview then starts from a drawing without a.
  store.exec('Delete', (_, page) => deleteShapes(page, ['a']));
  store.preview(() => {});
  store.commitPreview('Move', ['a', 'b']);
  expect([store.sel, store.undoLabels()]).toEqual([['b'], ['Delete']]);
});

test('steps with one key are undone together until something else happens', () => {
  const start = store.doc;
  for (const by of [1, 2]) store.exec('Type', move(by), { merge: 'field' });
  expect(store.undoLabels()).toEqual(['Type']);
  store.exec('Type', move(1), { merge: 'other' });
  // Only the newest entry is compared for its key. The step with the other key lies between, so
  // this one is a third entry though its key was used before.
  store.exec('Type', move(1), { merge: 'field' });
  expect(store.undoStack).toHaveLength(3);
  store.undo(3);
  expect(store.doc).toBe(start);
});

test('edits that belong together are undone together', () => {
  const start = store.doc;
  store.asOneStep(() => {
    store.preview(move(1));
    store.commitPreview('Drag');
    // The inner call keeps the step that is already open. The drag has made its entry, so this
    // edit adds none, and the name stays that of the drag.
    store.asOneStep(() => store.exec('Settle', move(1)));
  });
  store.exec('Later', move(1));
  expect(store.undoLabels()).toEqual(['Later', 'Drag']);
  store.undo(2);
  expect(store.doc).toBe(start);
});

test('what is being typed while several edits are made as one stays when these are undone', () => {
  slots.textEditor = () => ({}) as HTMLElement;
  slots.pauseTextEdit = () => {
    store.editing = null;
    store.exec('Edit Text', move(1));
  };
  store.editing = { id: 'a' };
  // Typed text is entered before the common step opens. Otherwise it would be the first edit in
  // it, and undoing the drop would take the typing along.
  store.asOneStep(() => store.exec('Drop', move(1)));
  // The slots are shared by all stores, so they are emptied before the check, which may throw.
  delete slots.textEditor;
  delete slots.pauseTextEdit;
  expect(store.undoLabels().slice(0, 2)).toEqual(['Drop', 'Edit Text']);
});

test('a document from another window keeps the records that are equal', () => {
  const old = store.doc;
  const sent: Doc = JSON.parse(JSON.stringify(old));
  sent.pages[0]!.shapes.a!.x = 9;
  store.applyRemote(sent, 'Move', { dirty: false, path: '/d', name: 'd' });
  expect(store.docPage.shapes.b).toBe(old.pages[0]!.shapes.b);
  expect(store.docPage.shapes.a!.x).toBe(9);
  expect(store.savedDoc).toBe(store.doc);
  // A document with nothing new still makes a step, but every record is kept, so the entry and the
  // store hold the same object.
  store.applyRemote(JSON.parse(JSON.stringify(sent)), 'Move', { dirty: false, path: '/d', name: 'd' });
  expect(store.undoStack.at(-1)!.doc).toBe(store.doc);
});

describe('macros of a drawing', () => {
  const macros = [{ name: 'm', steps: [] }];
  const event = { dblClick: 'RUNMACRO("m")' };
  // The last two values are whether macros are trusted and whether the bar asks about them. Only a
  // drawing with a path or marked as foreign can lose trust, and a shape event that runs a macro
  // counts even without a macro list.
  test.each([
    ['from a file', { macros }, { path: '/d' }, 'notify', false, true],
    ['from a file, silently off', { macros }, { path: '/d' }, 'disable', false, false],
    ['from a file, allowed', { macros }, { path: '/d' }, 'enable', true, false],
    ['from a template copy', { macros }, { foreign: true }, 'notify', false, true],
    ['new', { macros }, {}, 'notify', true, false],
    ['run by an event', { event }, { path: '/d' }, 'notify', false, true],
    ['none', {}, { path: '/d' }, 'notify', true, false],
  ] as const)('%s', (_, { macros, event }: { macros?: object; event?: object }, options, security, trusted, bar) => {
    const doc = drawing({ a: box(1, 1, 1, 1, event ? { events: event } : {}) });
    store.settings.macroSecurity = security;
    store.setDoc({ ...doc, ...(macros && { macros: macros as Doc['macros'] }) }, options);
    expect([store.macrosTrusted, store.macroBar]).toEqual([trusted, bar]);
  });
});

test('an open group closes when something else is selected, another page shown or another drawing opened', () => {
  const doc = drawing({ a: box(1, 1), b: box(4, 1), g: group(1, 1, 2, 2, ['a']) });
  // Both setPage and setDoc select nothing on their way, and setPage needs an id other than the
  // current one to do anything at all.
  for (const leave of [() => store.select(['b']), () => store.setPage('other'), () => store.setDoc(doc)]) {
    store.setDoc(doc);
    store.openGroupId = 'g';
    store.select(['a']);
    expect(store.openGroupId).toBe('g');
    store.cpSel = { id: 'a', idx: 0 };
    leave();
    expect([store.openGroupId, store.cpSel]).toEqual([null, null]);
  }
});

test('the shape and the connector that were picked for one drawing don’t come into the next', () => {
  Object.assign(store, { quickMaster: 'basic.ellipse', connectorMaster: 'uml.composition' });
  store.setDoc(drawing({}));
  expect([store.quickMaster, store.connectorMaster]).toEqual([null, null]);
});

test('what a check found in one drawing is not told of the next', () => {
  store.issues = [{ id: 'i', page: 'p', rule: 'r', text: 'Not connected', ruleSet: 'General' }];
  store.refreshConflicts = [{ rs: 'r', source: 'a.csv', kind: 'column', key: 'Cost' }];
  store.activeIssue = 'i';
  store.setDoc(drawing({}));
  expect([store.issues, store.activeIssue, store.refreshConflicts]).toEqual([[], null, []]);
});

test('hooks may replace a loaded document, and one that fails is passed over', () => {
  docLoadHooks.add(() => {
    throw new Error('a hook fails');
  });
  docLoadHooks.add(doc => ({ ...doc, template: 'hooked' }));
  // Hooks run in the order in which they were added. One that fails gives nothing, and the
  // document it was handed goes on to the next.
  store.setDoc(drawing({}));
  expect(store.doc.template).toBe('hooked');
});

test('Undo and Redo show the page on which something changes, wherever the user has gone since', () => {
  const doc = drawing({ a: box(1, 1) });
  doc.pages.push({ ...doc.pages[0]!, id: 'second', shapes: {}, root: [] });
  store.setDoc(doc);
  const first = store.pageId;
  store.setPage('second');
  store.exec('Paste', (_, page) => {
    page.shapes.b = { id: 'b', kind: 'shape', name: 'b', x: 1, y: 1, w: 1, h: 1 };
    page.root.push('b');
    return ['b'];
  });
  // Each step starts from the first page. The entry for the way back takes its page from comparing
  // the two documents, not from where the user is, or redo would show the first page.
  const shown = [() => store.undo(), () => store.redo(), () => store.undo()].map(step => {
    store.setPage(first);
    step();
    return store.pageId;
  });
  expect(shown).toEqual(['second', 'second', 'second']);
});

test('many changes in one turn are told once', async () => {
  store.setTool('text');
  store.select(['a']);
  // Toggling takes out a, which was selected, and adds b.
  store.select(['a', 'b'], { toggle: true });
  await Promise.resolve();
  expect([heard, store.sel]).toEqual([1, ['b']]);
});

test('a newer toast is not cut short by the timer of an older one', () => {
  vi.useFakeTimers();
  store.showToast('first');
  vi.advanceTimersByTime(2000);
  store.showToast('second');
  // This is 4500 ms after the first toast but only 2500 after the second. A timer left over from
  // the first would have cleared the second by now.
  vi.advanceTimersByTime(2500);
  expect(store.toast?.text).toBe('second');
  vi.advanceTimersByTime(1500);
  expect(store.toast).toBeNull();
  vi.useRealTimers();
});

test('stored settings of a wrong kind are as they were at first', () => {
  // Plain objects inherit a property named constructor, so a careless lookup would accept it as a
  // theme. In the list only the wrong item is dropped, not the whole list.
  const odd = { theme: 'constructor', qat: 'save', hiddenTabs: [5, 'view'], undoLevels: null, units: 'metric' };
  expect(settingsFrom(odd)).toEqual({ ...DEFAULT_SETTINGS, hiddenTabs: ['view'], units: 'metric' });
  expect(settingsFrom(undefined)).toEqual(DEFAULT_SETTINGS);
});

test('what is typed on a diagram goes to the part that was pressed last, else to the first with a text', () => {
  const doc = drawing({
    a: box(1, 1),
    b: box(2, 1, 1, 1, { text: textOf('Goal') }),
    c: box(8, 1),
    g: group(1.5, 1, 2, 1, ['a', 'b'], { beh: { groupTextEdit: false } }),
  });
  store.setDoc(doc);
  // Part a wins when pressed although it has no text. Shape c lies outside the group, so it counts
  // as if nothing had been pressed.
  const targets = ['a', 'c', undefined].map(pressed => {
    store.pressed = pressed;
    return store.textTarget('g');
  });
  expect(targets).toEqual(['a', 'b', 'b']);
});

test('the view goes along with a page that grows to its left, also when it is undone from another page', () => {
  const doc = drawing({ a: box(2, 2), b: box(4, 2) });
  doc.pages.push(newPage(doc, 'Page-2'));
  store.setDoc(doc);
  const [first, second] = store.doc.pages.map(({ id }) => id) as [string, string];
  const show = (id: string) => {
    store.setPage(id);
    store.viewOf = id;
  };
  // Where a appears in the view. When the page grows to its left, shapes and scroll shift by the
  // same amount, so only the 5 that a was moved shows here.
  const seen = () => store.docPage.shapes.a!.x - store.scroll.x;
  show(first);
  const before = seen();
  store.exec('Move', move(-5));
  expect([seen(), store.scroll.x]).toEqual([before - 5, 10.5]);
  show(second);
  store.undo();
  expect([store.pageId, seen()]).toEqual([first, before]);
  show(second);
  store.redo();
  show(first);
  expect(seen()).toBe(before - 5);

  // A window that shows the same drawing sees the same.
  const other = new EditorStore();
  other.setDoc(deepCopy(doc));
  const shown = () => other.docPage.shapes.a!.x - other.scroll.x;
  const at = shown();
  const follow = () => other.applyRemote(deepCopy(store.doc), 'Move', { dirty: true, path: null, name: '' });
  // The first call is a new step for the other window, which works out the shift from the pages
  // and notes it in its undo entry.
  follow();
  expect([other.docPage.w, shown()]).toEqual([22, at - 5]);
  other.undo();
  expect(shown()).toBe(at);
  other.redo();
  store.undo();
  // This time the document equals the newest undo entry, so the other window steps back and keeps
  // its redo. The view is scrolled by the shift between the pages, without noting it a second
  // time.
  follow();
  expect([other.canRedo, shown()]).toEqual([true, at]);
});
