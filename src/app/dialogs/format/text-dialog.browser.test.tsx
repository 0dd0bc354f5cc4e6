/*
 * Drives the text dialog in a real browser, from the command that opens it to the document that
 * results. The canvas and the hosts for dialogs and menus are mounted once, and the tests share
 * them together with the store, so each begins by setting a document and a selection of its own.
 * The helpers find controls by their visible captions, fire the events that a script does not
 * cause by itself, and wait for drawn before the next step.
 */
import { render } from 'preact';
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Canvas } from '../../canvas/canvas.tsx';
import '../../canvas/text/text-editor.tsx';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { drawn } from '../../core/testing/drawn.ts';
import { loadFonts } from '../../core/text/fonts.ts';
import type { TextPara } from '../../core/types/index.ts';
import '../../ui/base.css';
import { run } from '../../ui/commands.ts';
import { DialogHost } from '../../ui/dialog-host.tsx';
import { MenuHost } from '../../ui/menu.tsx';
import '../../ui/theme.css';
import './index.ts';

/**
 * Looked up anew at each call, because the tests open and close several dialogs one after the
 * other.
 */
const dialog = () => document.querySelector<HTMLElement>('.dialog')!;
/**
 * The caption must match the whole label. A row whose control is neither an input nor a select
 * needs its own selector, as the colour button does.
 */
const control = <T extends HTMLElement>(caption: string, selector = 'input, select') =>
  [...dialog().querySelectorAll('.form-row')]
    .find(row => row.querySelector('.form-label')!.textContent === caption)!
    .querySelector<T>(selector)!;

/**
 * Tabs of the dialog are pressed this way too; the first button with exactly this text is taken.
 */
async function press(caption: string): Promise<void> {
  [...dialog().querySelectorAll<HTMLElement>('button')].find(({ textContent }) => textContent === caption)!.click();
  await drawn();
}

async function choose(caption: string, option: string): Promise<void> {
  const select = control<HTMLSelectElement>(caption);
  // Setting the index by script fires no event, so change is dispatched below. An option that does
  // not exist gives -1, which clears the choice.
  select.selectedIndex = [...select.options].findIndex(({ text }) => text === option);
  select.dispatchEvent(new Event('change', { bubbles: true }));
  await drawn();
}

async function type(caption: string, text: string): Promise<void> {
  const field = control<HTMLInputElement>(caption);
  field.focus();
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.blur();
  await drawn();
}

const runs = (...texts: TextPara['runs']): TextPara => ({ runs: texts });

beforeAll(async () => {
  await loadFonts();
  document.body.innerHTML = '<div id="root" style="width: 1000px; height: 700px"></div>';
  render(
    [<Canvas key="canvas" />, <DialogHost key="dialogs" />, <MenuHost key="menu" />],
    document.getElementById('root')!,
  );
});

// Shape a has a red run and a bold one, shape b is plain, so both style and colour differ among
// the selected texts.
test('texts keep what is not set, and a field in which they differ takes any value', async () => {
  const paras = [runs({ t: 'red ', s: { color: '#ff0000' } }, { t: 'bold', s: { bold: true } })];
  const before = { a: box(2, 2, 2, 1, { text: { paras } }), b: box(5, 2, 2, 1, 'plain') };
  store.setDoc(drawing(before));
  // Taken after setDoc, so that the comparison below starts from the shapes as the store holds
  // them.
  const { a, b } = store.docPage.shapes;
  store.select(['a', 'b']);
  run('textDialog');
  await drawn();
  expect(control<HTMLSelectElement>('Style').selectedIndex).toBe(-1);
  expect(control('Color', '.color-button').textContent).toBe('Several');
  await press('Paragraph');
  await choose('Alignment', 'Left');
  await press('OK');
  const { shapes } = store.docPage;
  // Only the alignment is new. The runs of a must come through untouched although the dialog could
  // show no common style or colour for them.
  expect(shapes).toEqual({
    a: { ...a, style: { para: { align: 'left' } } },
    b: { ...b, style: { para: { align: 'left' } } },
  });

  run('textDialog');
  await drawn();
  await choose('Style', 'Regular');
  await press('OK');
  // Regular takes away bold but not the red colour, and a run left without any format has no style
  // at all rather than an empty one.
  expect(store.docPage.shapes.a!.text!.paras[0]!.runs.map(({ s }) => s)).toEqual([{ color: '#ff0000' }, undefined]);
  expect(store.undoLabels()).toEqual(['Text Format', 'Text Format']);

  // OK without a change must not add a step to undo, so the count stays at the two from above.
  run('textDialog');
  await drawn();
  await press('OK');
  expect(store.undoStack.length).toBe(2);
});

test('in an edited text the selected part is formatted, and the rest by what belongs to the whole', async () => {
  // Two paragraphs. "one " fills offsets 0 to 3 of the first, so the selection from 4 to 7 is the
  // word "two".
  store.setDoc(drawing({ a: box(3, 3, 3, 2, 'one two three\nfour') }));
  store.select(['a']);
  store.set('editing', {
    id: 'a',
    selection: [
      [0, 4],
      [0, 7],
    ],
  });
  await drawn();
  run('textDialog');
  await drawn();
  await press('Cancel');
  expect(getSelection()!.toString()).toBe('two');
  run('textDialog');
  await drawn();
  await choose('Underline', 'Double');
  await choose('Position', 'Superscript');
  // Typed in percent and kept as a fraction: 100 becomes 1.
  await type('Transparency', '100');
  await press('Text Block');
  await type('Left', '9');
  // Apply leaves the dialog open; the alignment chosen after it is brought in by OK.
  await press('Apply');
  await press('Paragraph');
  await choose('Alignment', 'Right');
  await press('OK');
  expect(getSelection()!.toString()).toBe('two');
  store.exec('Leave', () => {});
  expect(store.docPage.shapes.a).toMatchObject({
    style: { block: { marginL: 9 } },
    text: {
      paras: [
        {
          s: { align: 'right' },
          runs: [
            { t: 'one ' },
            { t: 'two', s: { underline: 'double', pos: 'super', transparency: 1 } },
            { t: ' three' },
          ],
        },
        { runs: [{ t: 'four' }] },
      ],
    },
  });
  // toMatchObject lets further properties pass, so this is checked on its own: character formats
  // on the shape's style would reach the unselected words too.
  expect(store.docPage.shapes.a!.style!.char).toBeUndefined();
});

test('Enter takes the font that is typed, and none that was there', async () => {
  store.setDoc(drawing({ a: box(3, 3, 3, 2, 'one') }));
  store.select(['a']);
  // The first round confirms with nothing typed and must leave no undo step; the second sets the
  // font. The keys go to whatever has the focus, so the dialog has to open with its font field
  // focused.
  for (const keys of ['{Enter}', 'Arial{Enter}']) {
    run('textDialog');
    await drawn();
    await userEvent.keyboard(keys);
    await drawn();
  }
  expect([store.dialog, store.undoLabels()]).toEqual([null, ['Text Format']]);
  expect(store.docPage.shapes.a!.style).toEqual({ char: { font: 'Arial' } });
});

test('a selection that was made just before is formatted too', async () => {
  store.setDoc(drawing({ a: box(3, 3, 3, 2, 'one two') }));
  store.select(['a']);
  store.set('editing', { id: 'a' });
  await drawn();
  const letters = document.createTreeWalker(slots.textEditor!()!, NodeFilter.SHOW_TEXT).nextNode()!;
  // Browsers report a changed selection asynchronously, and the dialog is opened in the same turn.
  // It must not depend on that event having arrived.
  getSelection()!.setBaseAndExtent(letters, 4, letters, 7);
  run('textDialog');
  await drawn();
  await choose('Underline', 'Single');
  await press('OK');
  store.exec('Leave', () => {});
  expect(store.docPage.shapes.a!.text!.paras[0]!.runs).toEqual([{ t: 'one ' }, { t: 'two', s: { underline: true } }]);
});

test('tab stops and bullets are measured on paper, in the unit of the page', async () => {
  // The drawing scale of 1 to 100 m must have no effect on the stops, which are lengths on paper;
  // a plain number is read in centimetres.
  store.setDoc(drawing({ a: box(2, 2, 2, 1, 'text') }, { units: 'cm', scale: { page: 1, drawing: 100, unit: 'm' } }));
  store.select(['a']);
  run('textDialog', 'tabs');
  await drawn();
  // 5.08 cm is 2 inches or 144 points. The other two are both 72 points, so the last replaces the
  // one before it and two stops remain.
  for (const place of ['5.08', '2.54 cm', '1 in']) {
    await type('Tab stop position', place);
    await press('Add');
  }
  // What was typed counts without Add, too.
  await type('Tab stop position', '7.62');
  // Leaving the tab takes the typed stop: 7.62 cm is 3 inches, the 216 points expected below.
  await press('Bullets');
  await press('1.');
  // 1.27 cm is half an inch, expected below as an indent of 36 points.
  await type('Text position', '1.27');
  await type('Font size', '150');
  // Going to 150 and back to 100 must leave no bullet size in the result.
  await type('Font size', '100');
  await press('OK');
  expect(store.docPage.shapes.a!.style!.para).toEqual({
    tabs: [
      { pos: 72, align: 'left' },
      { pos: 144, align: 'left' },
      { pos: 216, align: 'left' },
    ],
    bullet: '#',
    unlisted: 'center',
    indentLeft: 36,
    indentFirst: -10,
    align: 'left',
  });
});
