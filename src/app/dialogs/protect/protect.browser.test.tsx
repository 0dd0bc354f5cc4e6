/*
 * Works the protection and behaviour dialogs in a browser as a user would and reads the outcome
 * from the store. The dialog tests show a small drawing, open a dialog, tick and press, and
 * compare the fields of the shapes or the document. They hold the dialogs to two rules: what the
 * user leaves alone stays as it was, and what is back at its default is not stored. A table of
 * cases tries `withChoices` by itself.
 */
import { expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing, group } from '../../core/testing/drawing.ts';
import type { Behavior } from '../../core/types/index.ts';
import '../../shell/families/index.ts';
import { button, check, choose, dialog, field, open, press, select, showDrawing } from '../testing/dialogs.tsx';
import { withChoices } from './behavior-choices.ts';
import './index.ts';

/**
 * Looked up at each call, so what is expected after OK is compared with the present state.
 */
const shape = (id: string) => store.docPage.shapes[id]!;
const tab = (name: string) => dialog().getByRole('tab', { name }).click();

test('each selected shape keeps the locks that the user leaves alone', async () => {
  // Both have `width`, but only one has `text` and only the other `crop`: Width starts ticked and
  // Text partly ticked.
  const [a, b] = [{ prot: { width: true, text: true } }, { prot: { width: true, crop: true } }];
  showDrawing(drawing({ a: box(2, 2, 1, 1, a), b: box(4, 2, 1, 1, b) }), ['a', 'b']);
  await open('shapeProtection');
  expect(document.activeElement?.closest('label')?.textContent).toBe('Width');
  await expect.element(field('Width')).toBeChecked();
  await expect.element(field('Text')).toBePartiallyChecked();
  // This unticks Width for both shapes. Their differing locks, `text` and `crop`, must come
  // through untouched.
  await check('Width');
  await check('Handles');
  await press('OK');
  expect([shape('a').prot, shape('b').prot]).toEqual([
    { text: true, vertices: true },
    { crop: true, vertices: true },
  ]);
  await open('shapeProtection');
  await press('All');
  await press('OK');
  // Goes with the number of locks that All sets, so it changes when a lock is added or taken away.
  expect(Object.keys(shape('b').prot!)).toHaveLength(17);
  await open('shapeProtection');
  await press('None');
  await press('OK');
  expect(shape('a')).not.toHaveProperty('prot');
  await open('shapeProtection');
  await press('OK');
  // OK was pressed four times, but the last time nothing had been changed, so there are three
  // steps.
  expect(store.undoLabels()).toEqual(Array(3).fill('Protection'));
});

test.each([
  ['shapeProtection', 'Width', { prot: { width: true, text: true } }],
  ['behaviorDialog', 'Hide text', { beh: { hideText: true } }],
])('%s: shapes that another window deleted or changed meanwhile are no obstacle', async (command, flag, changed) => {
  showDrawing(drawing({ a: box(2, 2), b: box(4, 2) }), ['a', 'b']);
  await open(command);
  await check(flag);
  // The page as the other window leaves it: `a` is gone and `b` has a new lock, while the dialog
  // was opened with both as they were.
  const page = { ...store.docPage, root: ['b'], shapes: { b: { ...shape('b'), prot: { text: true } } } };
  store.applyRemote({ ...store.doc, pages: [page] }, 'Edit', { dirty: true, path: null, name: 'Drawing1' });
  await press('OK');
  // In the first case the lock from outside and the one ticked here must both be there.
  expect([store.toast, shape('b')]).toMatchObject([null, changed]);
});

test('the document is protected until nothing is', async () => {
  showDrawing(drawing({ a: box(2, 2) }));
  await open('protectDocument');
  await check('Shapes');
  await press('OK');
  expect(store.doc.protect).toEqual({ shapes: true });
  await open('protectDocument');
  await check('Shapes');
  await press('OK');
  // `toEqual` would overlook a field that is present but undefined; this makes sure that it is
  // gone.
  expect(store.doc).not.toHaveProperty('protect');
});

test('a box selected with a text box and a group takes only what was changed', async () => {
  const shapes = {
    a: box(2, 2, 1, 1, { beh: { isTextBox: true, textAutoHeight: true } }),
    b: box(4, 2),
    m: box(0.5, 0.5),
    g: group(6, 2, 1, 1, ['m'], { beh: { selectGroupFirst: false } }),
  };
  showDrawing(drawing(shapes), ['a', 'b', 'g']);
  await open('behaviorDialog');
  await check('Keep proportions when resizing');
  await choose('Group only');
  await tab('Double-Click');
  await choose('Go to page');
  await select('Page', 'Page-1');
  await press('OK');
  const jump = { keepAspect: true, dblClick: 'page', dblClickPage: store.pageId };
  // "Group only" was chosen for the whole selection, yet only `g` may show it; `a` also keeps its
  // own two fields.
  expect(['a', 'b', 'g'].map(id => shape(id).beh)).toEqual([
    { isTextBox: true, textAutoHeight: true, ...jump },
    jump,
    { selectGroupFirst: true, groupOnly: true, ...jump },
  ]);
  expect(store.undoLabels()).toEqual(['Behavior']);
  store.select(['b']);
  await open('behaviorDialog');
  await expect.element(dialog().getByText('Group behavior')).not.toBeInTheDocument();
  await tab('Double-Click');
  await choose("Edit shape's text");
  await press('OK');
  // Going back to the default action takes out `dblClick` and the page with it, while `keepAspect`
  // stays.
  expect(shape('b').beh).toEqual({ keepAspect: true });
});

// Each case has the arguments of `withChoices` and its result, which is undefined once no field is
// left.
test.each<[Parameters<typeof withChoices>, Behavior | undefined]>([
  [[{ hideText: true }, { hideText: false }], undefined],
  [[{ dblClick: 'page' }, { dblClickPage: 'p' }], { dblClick: 'page', dblClickPage: 'p' }],
  [[{ snapMembers: false }, {}, { snapMembers: true }], undefined],
  [[{ placeStyle: 'route' }, { placeStyle: 'default' }], undefined],
])('%j', (args, result) => expect(withChoices(...args)).toEqual(result));

test('without a shape there is nothing to set', async () => {
  showDrawing(drawing({}));
  store.openDialog('behavior');
  await expect.element(dialog().getByText('Select a shape first.')).toBeVisible();
  await expect.element(button('OK')).not.toBeInTheDocument();
});
