/*
 * Runs the wireframe commands against the real store and checks what they leave in the shapes.
 * Before each test a new drawing gets a menu and three controls, whose shape ids are kept under
 * short names in `ids`. The tests then select by id, call `run`, and read the result back through
 * `shape`. The command and stencil modules are imported only for their side effects.
 */
import { beforeEach, expect, test } from 'vitest';
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { placeMaster } from '../../core/masters/place.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { drawing } from '../../core/testing/drawing.ts';
import { enabled, run } from '../../ui/commands.ts';
import '../../library/stencils/index.ts';
import './commands.ts';
import { controlKind, itemsOf, shownStates, statesOf } from './controls.ts';

const ids: Record<string, string> = {};
/**
 * Looks the shape up anew at each call, so that an assertion after a command sees the current
 * document.
 */
const shape = (kind: string) => store.docPage.shapes[ids[kind]!]!;

beforeEach(() => {
  store.setDoc(drawing({}));
  store.exec('Place', (doc, page) => {
    for (const id of ['wft.menu', 'wfc.checkbox', 'wfc.textbox', 'wfc.listbox']) {
      // Cutting off the first four characters turns `wfc.checkbox` into the key `checkbox`.
      ids[id.slice(4)] = placeMaster(doc, page, builtinMaster(id)!, 3, 3).id;
    }
  });
});

test('a state is set on all selected controls', () => {
  expect(statesOf(controlKind(shape('textbox'))!)).toEqual(['normal', 'focused', 'disabled']);
  store.select([ids.checkbox!, ids.textbox!]);
  run('wfState', 'disabled');
  // A state that isn't among those of the controls changes nothing: both stay disabled.
  run('wfState', 'broken');
  expect([shape('checkbox').sol!.wfState, shape('textbox').sol!.wfState]).toEqual(['disabled', 'disabled']);
  expect(enabled('wfItems')).toBe(false);
});

test('the words of a disabled control are grey until they are given a colour, and only states that show are offered', () => {
  const ink = () => effectiveStyle(store.doc, shape('textbox'), store.theme).char.color;
  const usual = ink();
  store.select([ids.textbox!]);
  run('wfState', 'disabled');
  expect([usual, ink()]).toEqual(['#333333', '#a6aab2']);
  store.exec('Font Color', (_, page) => {
    page.shapes[ids.textbox!]!.style = { char: { color: '#ff0000' } };
  });
  expect(ink()).toBe('#ff0000');
  expect([shownStates(shape('listbox')), shownStates(shape('checkbox')).length]).toEqual([['normal', 'disabled'], 4]);
});

test('typed entries make a menu as high as they need, downwards', () => {
  store.select([ids.menu!]);
  const { y } = shapeBounds(store.docPage, shape('menu'));
  // Blanks at the end go, the empty entry is dropped, and 1.2 ends up as 1.
  run('wfItems', { items: ['Cut  ', '', 'Copy\tCtrl+C', '--', 'Paste', 'Delete'], selected: 1.2 });
  expect(shape('menu').sol).toMatchObject({ items: ['Cut', 'Copy\tCtrl+C', '--', 'Paste', 'Delete'], selected: 1 });
  // That is 0.06 + 0.88 + 0.06 = 1.00: five entries are left, but 0.22 counts only four times.
  expect(shape('menu').h).toBeCloseTo(0.06 + 4 * 0.22 + 0.06);
  expect(shapeBounds(store.docPage, shape('menu')).y).toBeCloseTo(y);
  // An empty list clears both properties instead of storing `[]` and -1.
  run('wfItems', { items: [], selected: -1 });
  expect([shape('menu').sol!.items, shape('menu').sol!.selected]).toEqual([undefined, undefined]);
});

test('the entries to edit are those that show, and none may be marked', () => {
  expect(itemsOf(shape('listbox'))).toEqual(['Item 1', 'Item 2', 'Item 3', 'Item 4', 'Item 5']);
  expect(itemsOf(shape('menu')).at(-1)).toBe('Properties');
  store.select([ids.listbox!]);
  run('wfItems', { items: ['a', 'b'], selected: -1 });
  expect(shape('listbox').sol!.selected).toBe(-1);
  // For the list box 1 is not stored, so having no marked entry needs the explicit -1 above.
  run('wfItems', { items: ['a', 'b'], selected: 1 });
  expect(shape('listbox').sol!.selected).toBeUndefined();
});
