/*
 * Drives the canvas text editor in a real browser, from opening a text to what the document holds
 * afterwards. Most tests put a drawing into the store, open a shape by setting `store.editing`,
 * work with key presses, clipboard events or the hooks in `slots`, and then read the document
 * back. What is typed stays in the editor until the editing ends or pauses, which is why most
 * tests press Escape before they read. One canvas and one store serve all the tests, so each sets
 * up its own drawing and takes away what it added to the page. The last group compares the screen
 * positions of letters in the editor and in the drawing.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { placeBasic } from '../../core/masters/place.ts';
import { slots, type TextFormat } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, line } from '../../core/testing/drawing.ts';
import { drawn as settled } from '../../core/testing/drawn.ts';
import { loadFonts } from '../../core/text/fonts.ts';
import type { BlockStyle, CharStyle, ParaStyle, Shape, TextPara, TextRun } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { def, run } from '../../ui/commands.ts';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { painter, setPainter } from '../../ui/format-painter.ts';
import '../../ui/base.css';
import { leaveField } from '../../ui/field-keys.ts';
import '../../ui/theme.css';
import { Canvas } from '../canvas.tsx';
import '../clipboard/commands.ts';
import { paintSelectedText } from './selection.ts';
import { startTypingInto } from './start-typing.ts';
import './text-editor.tsx';

/**
 * Looked up anew at each call, because the element comes and goes with the editing. The result is
 * null while no text is open, although the type hides that.
 */
const editor = () => document.querySelector<HTMLElement>('[data-testid=text-editor]')!;
/**
 * Each argument is a press of its own, awaited before the next. Names in braces are keys, and
 * `{Shift>}` holds a key down until `{/Shift}`.
 */
const keys = async (...names: string[]) => {
  for (const name of names) await userEvent.keyboard(name);
};

/**
 * An empty string gives a paragraph with no runs rather than one run without letters, and `s` is
 * left out altogether when no format is given.
 */
const para = (text: string | TextRun, s?: ParaStyle): TextPara => ({
  runs: text === '' ? [] : [typeof text === 'string' ? { t: text } : text],
  ...(s && { s }),
});

/**
 * The focused element with as much of its EditContext as the tests use. A call of `updateText`
 * from a script fires no events, so the tests dispatch those themselves.
 */
type Composing = Element & {
  editContext: EventTarget & { updateText(start: number, end: number, text: string): void };
};

/** The text of a shape in short: a list for each paragraph, plain runs as they are. */
const textOf = (id = 'a') =>
  store.docPage.shapes[id]?.text?.paras.map(({ runs, s }) => [
    ...(s ? [s] : []),
    ...runs.map(({ t, s: own, f }) => (own || f ? [t, own ?? f] : t)),
  ]);

/**
 * Replaces the whole drawing by box `a`, which has the text, and line `l`, which has none and
 * serves as another place to go. Zoom and scroll are set back because tests change them. `more` is
 * spread last, so it can override size and text of the box.
 */
async function edit(paras: TextPara[], more: Partial<Shape> = {}, select: 'all' | 'end' = 'end'): Promise<void> {
  store.setDoc(drawing({ a: box(3, 3, 1.5, 1.2, { text: { paras }, ...more }), l: line([6, 1], [6, 5]) }));
  store.zoom = 1;
  store.scroll = { x: 0, y: 0 };
  await open('a', select);
}

/**
 * Opens the text through the store, without a click. After the wait the editor is in the page, so
 * keys can follow at once.
 */
async function open(id: string, select: 'all' | 'end' = 'end'): Promise<void> {
  store.select([id]);
  store.set('editing', { id, select });
  await settled();
}

// Fonts come before the first drawing, since the width of letters decides where lines break. The
// fixed size of the root keeps the view the same for all tests.
beforeAll(async () => {
  await loadFonts();
  document.body.innerHTML = '<div id="root" style="width: 1000px; height: 700px"></div>';
  render(<Canvas />, document.getElementById('root')!);
});

// With both corrections off, letters arrive as they were typed. Tests of the corrections set
// `autoCorrect: {}`, where a missing key counts as switched on.
beforeEach(() => {
  store.settings = { ...store.settings, autoCorrect: { replace: false, sentences: false } };
});

describe('an editor that is closed as it was opened changes nothing', () => {
  const char: CharStyle = { color: '@accent1', transparency: 0.5, spacing: 2, caps: 'initial', lang: 'de', size: 9 };
  test.each<[string, TextPara[]]>([
    ['empty paragraphs', [para(''), para('a'), para(''), para(''), para('b'), para('')]],
    ['two empty paragraphs at the end', [para('a'), para(''), para('')]],
    ['formats that no markup holds', [para({ t: 'a', s: char }, { bullet: '•', tabs: [{ pos: 40, align: 'right' }] })]],
    ['fields', [para({ t: 'old', f: { type: 'pageName', fmt: '"<&' } })]],
    ['tabs and blanks', [para(' a\t b  c ')]],
  ])('%s', async (_, paras) => {
    await edit(paras);
    const before = store.doc;
    expect(editor().children).toHaveLength(paras.length);
    await keys('{Escape}');
    expect(store.editing).toBeNull();
    // `toBe` compares identity: closing an untouched text must not even put an equal copy of the
    // document in the store, let alone an undo step.
    expect(store.doc).toBe(before);
  });
});

test('what an input method composes on a selected shape begins its text', async () => {
  store.setDoc(drawing({ a: box(3, 3, 1.5, 1.2) }));
  document.querySelector<HTMLElement>('.canvas')!.focus();
  store.select(['a']);
  await settled();
  // Read after the selection has settled. No text is open yet, so the context belongs to the
  // element that has the focus for the selected shape.
  const { editContext: context } = document.activeElement as Composing;
  context.dispatchEvent(new Event('compositionstart'));
  context.updateText(0, 0, '\u65e5\u672c');
  context.dispatchEvent(new Event('compositionend'));
  await settled();
  await keys('{Escape}');
  expect(textOf()).toEqual([['\u65e5\u672c']]);
});

test('what arrives at once on a selected shape, such as emoji, begins its text', async () => {
  await edit([para('old')]);
  await keys('{Escape}');
  await settled();
  const { editContext: context } = document.activeElement as Composing;
  // There is no composition around this update, only a `textupdate` event. The shape is selected
  // but not open, so the emoji takes the place of `old`, and the `!` afterwards goes into the
  // editor that this opened.
  context.updateText(0, 0, '\u{1f600}');
  context.dispatchEvent(new Event('textupdate'));
  await settled();
  await keys('!{Escape}');
  expect(textOf()).toEqual([['\u{1f600}!']]);
});

test('a quotation mark that begins a text is the first of a pair', async () => {
  store.settings = { ...store.settings, autoCorrect: {} };
  await edit([para('old')]);
  await keys('{Escape}');
  await settled();
  // This mark is typed on the selected shape and opens the editor. It has to be turned into an
  // opening mark on that way too; the second one, typed in the open text, becomes the closing
  // mark.
  await keys('"');
  await settled();
  await keys('Word"{Escape}');
  expect(textOf()).toEqual([['“Word”']]);
});

test('what the clipboard gives late leaves the keys to an open dialog, and goes into no other text', async () => {
  const contents = { text: 'late', html: '', svg: '', shapes: null, image: null, formats: [] };
  // Holds the clipboard back while `work` runs: `clipRead` waits for `worked`, which `go` resolves
  // afterwards. The paste thus starts in one state of the page and gets its contents in another.
  // The bridge is put back at the end, since later tests share it.
  const pasteDuring = async (work: () => Promise<void>) => {
    let go = () => {};
    const worked = new Promise<void>(done => (go = done));
    const restore = setBridge({ clipRead: () => worked.then(() => contents) });
    const pasted = run('paste');
    await work();
    go();
    await pasted;
    restore();
  };
  await edit([para('so ')]);
  const dialog = document.createElement('div');
  dialog.className = 'dialog';
  const field = dialog.appendChild(document.createElement('input'));
  document.body.append(dialog);
  // The text of `a` stays open while the field has the focus. The late text still goes there,
  // making `so late`, but the focus must not move out of the dialog.
  await pasteDuring(async () => field.focus());
  expect(document.activeElement).toBe(field);
  dialog.remove();
  editor().focus();
  // Here the text that the paste was meant for is closed and that of the line is open when the
  // contents arrive. They must go into neither, so `a` keeps `so late` and `l` has no text.
  await pasteDuring(async () => {
    await keys('{Escape}');
    await open('l');
  });
  await keys('{Escape}');
  expect([textOf(), textOf('l')]).toEqual([[['so late']], undefined]);
});

test('a pasted paragraph without a format takes that of the place, also behind a list', async () => {
  const right: ParaStyle = { align: 'right' };
  await edit([para('before ', right)]);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/html', '<p>so:</p><ol><li>one</li><li>two</li></ol><p>After</p>');
  // An event made by a script inserts nothing by itself, so all that appears comes from the
  // editor's own handler. `so:` joins the paragraph at the caret, the list items bring their
  // format, and `After` has none and takes `right` from the place, not the bullet of the item
  // before it.
  editor().dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  await keys('{Escape}');
  const numbered = expect.objectContaining({ bullet: '#' });
  expect(textOf()).toEqual([
    [right, 'before so:'],
    [numbered, 'one'],
    [numbered, 'two'],
    [right, 'After'],
  ]);
});

test('the value of a dimension is edited where it stands, and stays measured when nothing is typed', async () => {
  const dimension = line([2, 4], [5, 4], { sol: { dim: { kind: 'horizontal', offset: 1 } } });
  store.setDoc(drawing({ a: dimension }));
  Object.assign(store, { zoom: 1, scroll: { x: 0, y: 0 } });
  await settled();
  const label = () => document.querySelector('.canvas .dim text');
  const middle = ({ x, y, width, height }: DOMRect) => [x + width / 2, y + height / 2];
  const place = middle(label()!.getBoundingClientRect());
  await open('a');
  // The line runs from 2 to 5, hence the value 3. The drawn label is gone meanwhile, or the value
  // would be seen twice.
  expect([editor().textContent, label()]).toEqual(['3"', null]);
  // Compares the middles, first across and then down, and allows less than two pixels between
  // label and editor.
  middle(editor().getBoundingClientRect()).forEach((at, i) => void expect(Math.abs(at - place[i]!)).toBeLessThan(2));
  await keys('{Escape}');
  expect(store.docPage.shapes.a!.text).toBeUndefined();
});

test('what is typed over a text keeps the format of all of it', async () => {
  // This is what both runs share. Italic belongs to the first run alone, so the typed text does
  // not get it.
  const loud = { size: 28, bold: true };
  await edit([
    para({ t: 'old ', s: { ...loud, italic: true } }, { align: 'left' }),
    para({ t: 'title', s: loud }, { align: 'left' }),
  ]);
  await keys('{Escape}');
  store.set('editing', { id: 'a', initial: 'N' });
  await settled();
  await keys('ew{Escape}');
  expect(textOf()).toEqual([[{ align: 'left' }, ['New', loud]]]);
});

test('what began with a letter on the shape is taken back as a whole', async () => {
  await edit([para('old')]);
  await keys('{Escape}');
  const before = store.doc;
  store.set('editing', { id: 'a', initial: 'N' });
  await settled();
  // A single undo takes back the first letter from the shape together with `ew`, and closing then
  // leaves the very document from before.
  await keys('ew', '{Control>}z{/Control}', '{Escape}');
  expect(store.doc).toBe(before);
});

test('a word is corrected when Enter or Tab ends it', async () => {
  await edit([para('')]);
  store.settings = { ...store.settings, autoCorrect: {} };
  // Enter ends `id` and the first `teh`, Tab the second `teh`. Words alone in their paragraph keep
  // their small letter here, while `see`, which has another word behind it, gets a capital.
  await keys('id{Enter}teh{Enter}see teh{Tab}x{Escape}');
  expect(textOf()).toEqual([['id'], ['the'], ['See the\tx']]);
});

test('Enter ends the typing of a text with one line, and what is pasted there is one', async () => {
  await edit([para('a')], { beh: { oneLine: 'only' } });
  const pasted = new DataTransfer();
  pasted.setData('text/plain', 'b\nc');
  // The line break in `b\nc` becomes a blank, because this text may have one line only. Enter then
  // closes it instead of making a paragraph. With `first`, tried below, Enter makes a second
  // paragraph as usual.
  editor().dispatchEvent(new ClipboardEvent('paste', { clipboardData: pasted, cancelable: true }));
  await keys('{Enter}');
  expect([store.editing, textOf()]).toEqual([null, [['ab c']]]);
  await edit([para('a')], { beh: { oneLine: 'first' } });
  await keys('{Enter}', 'b', '{Escape}');
  expect(textOf()).toEqual([['a'], ['b']]);
});

describe('what is being typed', () => {
  const kept = { dirty: true, path: null, name: 'Plan' };
  // Every test of this group starts with `ab` in the open editor while the document still says
  // `a`. The difference shows whether and when the typing was entered.
  beforeEach(async () => {
    await edit([para('a')]);
    await keys('b');
  });

  test('is kept when its page is left', async () => {
    const [first] = store.doc.pages;
    // The new page is a copy of the first without its shapes. Inserting it leads away from the
    // open text, so `ab` must have been entered by then; the second round does the same with
    // `setPage` alone.
    const addPage = (id: string) =>
      store.execDoc('Insert Page', doc => doc.pages.push({ ...first!, id, shapes: {}, root: [] }), { pageId: id });
    addPage('p2');
    store.setPage(first!.id);
    expect(textOf()).toEqual([['ab']]);
    await open('a');
    await keys('c');
    store.setPage('p2');
    store.setPage(first!.id);
    expect(textOf()).toEqual([['abc']]);
  });

  // Changes the text from outside the editor, building on what the document holds. The result is
  // `1 ab` if the typing was entered before it, and `1 a` if it was not.
  const number = () =>
    store.exec('Number', (_, page) => {
      const [para] = page.shapes.a!.text!.paras;
      para!.runs[0]!.t = `1 ${para!.runs[0]!.t}`;
    });

  test('is known to a command, and goes on after it', async () => {
    def('test.number', { run: number });
    run('test.number');
    await settled();
    await keys('c{Escape}');
    expect(textOf()).toEqual([['1 abc']]);
    // The typing before and after the command makes two steps of its own, with the command's step
    // between them.
    expect(store.undoLabels()).toEqual(['Edit Text', 'Number', 'Edit Text']);
  });

  test('goes on with what is typed while a slider has the focus that changed the shape', async () => {
    document.body.insertAdjacentHTML('beforeend', '<input type="range" id="beside">');
    const slider = document.querySelector<HTMLInputElement>('#beside')!;
    slider.focus();
    number();
    await settled();
    // The slider keeps the focus, so the editing waits. `startTypingInto` first hands the letter
    // to `resumeTextEdit`, which goes on with the waiting text; as a new start, `c` would have
    // replaced `1 ab`.
    startTypingInto('a', 'c');
    await settled();
    await keys('d{Escape}');
    slider.remove();
    expect(textOf()).toEqual([['1 abcd']]);
  });

  test('is taken back with the steps that were made meanwhile, and no further', async () => {
    def('test.number', { run: number });
    run('test.number');
    await settled();
    await keys('c');
    const undone = [];
    // The four rounds take back `c`, then the command, then `b`; the last finds nothing more and
    // leaves `a`. The wait in each round lets the editor open again after a step that changed the
    // document.
    for (let i = 0; i < 4; i++) {
      await keys('{Control>}z{/Control}');
      await settled();
      undone.push(editor().textContent);
    }
    expect(undone).toEqual(['1 ab', 'ab', 'a', 'a']);
    await keys('{Control>}y{/Control}');
    expect(textOf()).toEqual([['ab']]);
  });

  test.each<[string, () => unknown, string, goesOn: boolean]>([
    ['any other edit', number, '1 ab', true],
    ['a dialog', () => store.openDialog('number'), 'ab', false],
    ['Undo from its list', () => store.undo(), 'a', true],
    ['a command that leads elsewhere', () => run('test.away'), 'ab', false],
  ])('is entered before %s', async (_, act, text, goesOn) => {
    def('test.away', { run: () => store.select(['l']) });
    act();
    // Checked with no wait in between: the text must be in the document as soon as the act
    // returns. Undo shows `a` because `ab` was entered first and then taken back.
    expect([store.editing, textOf()]).toEqual([null, [[text]]]);
    await settled();
    // Whether the editor comes back is seen after a later drawing, hence the polling. It returns
    // after an edit or an undo, but not under a dialog or when the selection has moved elsewhere.
    await expect.poll(() => editor() !== null).toBe(goesOn);
    store.closeDialog();
  });

  test('stays open under a dialog that leaves it alone', () => {
    registerDialog('aside', () => null, { keepsTyping: true });
    store.openDialog('aside');
    expect([store.editing?.id, textOf()]).toEqual(['a', [['a']]]);
    store.closeDialog();
  });

  test('goes on while another window changes the drawing', async () => {
    // The copy is taken from the store, so its text is still `a`. The open editor has to keep its
    // `ab` over this older text and take only the new title.
    store.applyRemote({ ...structuredClone(store.doc), props: { title: 'Plan' } }, 'Title', kept);
    await settled();
    await keys('c{Escape}');
    expect([textOf(), store.doc.props.title]).toEqual([[['abc']], 'Plan']);
  });

  test('can be had back when another window deletes the shape', () => {
    const doc = structuredClone(store.doc);
    doc.pages[0]!.shapes = {};
    doc.pages[0]!.root = [];
    // Before the shape goes, the typing is entered. Undo therefore brings back `ab` and not the
    // `a` that was in the document.
    store.applyRemote(doc, 'Delete', kept);
    expect(store.editing).toBeNull();
    store.undo();
    expect(textOf()).toEqual([['ab']]);
  });

  test('is in a copy of the drawing before it is entered', () => {
    const doc = slots.withEditedText!(store.doc);
    // The hook gives a document with the typing in it, while the store keeps the old text and the
    // editor stays open.
    expect([doc.pages[0]!.shapes.a!.text?.paras, textOf()]).toEqual([[para('ab')], [['a']]]);
    expect(editor().textContent).toBe('ab');
  });
});

test('a field beside the text gives the keys back to what was selected in it', async () => {
  await edit([para('one')], {}, 'all');
  document.body.insertAdjacentHTML('beforeend', '<input id="beside">');
  const field = document.querySelector<HTMLInputElement>('#beside')!;
  field.focus();
  // The whole text was selected before the field took the focus. That selection must return with
  // the focus, or `two` would be added to `one` instead of replacing it.
  leaveField(field);
  await keys('two{Escape}');
  field.remove();
  expect(textOf()).toEqual([['two']]);
});

test('letters for the ribbon are not typed into the text', async () => {
  await edit([para('one')]);
  store.keyTips = 'tabs';
  // Takes the key as the ribbon does while its letters are shown. A letter whose default is
  // prevented must not reach the text.
  const taken = (event: KeyboardEvent) => event.preventDefault();
  window.addEventListener('keydown', taken);
  await keys('h');
  window.removeEventListener('keydown', taken);
  store.keyTips = null;
  await keys('!{Escape}');
  await settled();
  expect([textOf(), document.activeElement?.closest('.canvas') !== null]).toEqual([[['one!']], true]);
});

test('what is not touched keeps its formats, and joined paragraphs those of their parts', async () => {
  const theme = { color: '@accent2', transparency: 0.5 };
  await edit([para('one', { bullet: '•' }), para({ t: 'two', s: theme }, { align: 'right' }), para('three')]);
  // From the end of `three` the caret goes to the start of `two`, where Backspace joins it to
  // `one`. The dash then lands between them in the format of `one`. The joined paragraph keeps the
  // bullet of the first, and `two` its theme colour and transparency.
  await keys('!', '{Home}{ArrowUp}', '{Home}{Backspace}', '-', '{F2}');
  expect(textOf()).toEqual([[{ bullet: '•' }, 'one-', ['two', theme]], ['three!']]);
  expect(store.undoLabels()).toEqual(['Edit Text']);
});

test('what is typed in place of a text has its format, theme colours included', async () => {
  const style = { color: '@accent2', bold: true };
  await edit([para({ t: 'old', s: style }, { bullet: '•' }), para('more')], {}, 'all');
  await keys('new{Escape}');
  expect(textOf()).toEqual([[{ bullet: '•' }, ['new', style]]]);
});

test('a text that is deleted further than to its start keeps its last paragraph', async () => {
  await edit([para('old', { align: 'right' })], {}, 'all');
  // The first key empties the text, the next two have nothing left to delete. They must not remove
  // the last block, which holds the alignment that `new` gets.
  await keys('{Backspace}{Backspace}{Delete}new{Escape}');
  expect(textOf()).toEqual([[{ align: 'right' }, 'new']]);
});

test('Enter on an empty bullet ends the list, and Backspace before an item takes it out', async () => {
  const item = { bullet: '•', indentLeft: 14, indentFirst: -10 };
  const plain = { bullet: null, indentLeft: 0, indentFirst: 0 };
  await edit([para('head'), para('one', item)]);
  // The first Enter makes an empty item and the second turns it into a plain paragraph for `end`.
  // Backspace at the start of `one` then removes only its bullet and indents; it does not join it
  // to `head`.
  await keys('{Enter}', '{Enter}', 'end', '{ArrowUp}{Home}', '{Backspace}', '{Escape}');
  expect(textOf()).toEqual([['head'], [plain, 'one'], [plain, 'end']]);
});

test('a paragraph of fields alone keeps its format when it is typed over', async () => {
  await edit([para({ t: 'Plan', f: { type: 'pageName' } }, { bullet: '•' })], {}, 'all');
  await keys('new{Escape}');
  expect(textOf()).toEqual([[{ bullet: '•' }, 'new']]);
});

test.each<TextFormat>(['bold', 'allCaps'])('typing goes on behind a field that was made %s', async format => {
  await edit([para({ t: 'Page-1', f: { type: 'pageName' } })], {}, 'all');
  slots.formatEditorText!(format);
  await keys('{End}{Tab}!{Escape}');
  expect(textOf()?.[0]).toHaveLength(2);
  // Fits both forms that `textOf` gives: a plain run is a string that contains the text, a
  // formatted one a list that has it as an item. The length above rules out a stray run between
  // field and text.
  expect(textOf()?.[0]?.[1]).toContain('\t!');
});

test('a paragraph that begins with a field has no line before it, and can be joined again', async () => {
  const field = { t: 'Page-1', f: { type: 'pageName' } };
  await edit([{ runs: [{ t: 'see ' }, field] }]);
  // From the end, one step to the left passes the whole field, so Enter splits right before it. No
  // empty run or extra paragraph may be left at the split.
  await keys('{ArrowLeft}{Enter}{Escape}');
  expect(textOf()).toEqual([['see '], [['Page-1', field.f]]]);
  await open('a');
  await keys('{ArrowLeft}{Backspace}{Escape}');
  expect(textOf()).toEqual([['see ', ['Page-1', field.f]]]);
});

test('selected paragraphs are formatted alone, all of them with the shape, and typing goes on', async () => {
  await edit([para('Log it'), para('date'), para('customer')]);
  await keys('{Shift>}{ArrowUp}{Home}{/Shift}');
  // True means that the editor has formatted the selected paragraphs itself. With everything
  // selected it returns false and changes nothing, leaving the format to the shape; `align` is
  // thus missing from the result.
  expect(slots.formatEditorParas!(() => ({ bullet: '•' }))).toBe(true);
  expect([...editor().children].map(block => (block as HTMLElement).dataset.bullet)).toEqual([undefined, '•', '•']);
  await keys('{Control>}a{/Control}');
  expect(slots.formatEditorParas!(() => ({ align: 'left' }))).toBe(false);
  await keys('{Control>}{End}{/Control}{ArrowLeft}{ArrowLeft}');
  // While the callback runs, the text is closed and its shape is selected. Afterwards the editor
  // opens with the caret where it was, two letters before the end, which the dash in `custom-er`
  // proves.
  slots.outsideTextEdit!(() => expect([store.editing, store.sel]).toEqual([null, ['a']]));
  await settled();
  await keys('-{Escape}');
  expect(textOf()).toEqual([['Log it'], [{ bullet: '•' }, 'date'], [{ bullet: '•' }, 'custom-er']]);
});

test.each([['one'], ['one', 'two']])(
  'a text that is selected whole stays so when its shape is formatted: %s',
  async (...texts) => {
    await edit(
      texts.map(text => para(text)),
      {},
      'all',
    );
    // Closes the text and opens it again. The selection has to span all paragraphs afterwards, so
    // that `x` replaces both of them in the second case.
    slots.outsideTextEdit!(() => undefined);
    await settled();
    await keys('x{Escape}');
    expect(textOf()).toEqual([['x']]);
  },
);

test('a comment that is begun while a text is edited gets what is typed next', async () => {
  await edit([para('step')]);
  // The callback begins a comment, which needs the keys itself, so the text must not open again
  // after it.
  slots.outsideTextEdit!(() => {
    store.editComment = 'cm';
  });
  expect(store.editing).toBeNull();
  store.editComment = null;
});

test('a text box that is left empty has never been, and a format chosen first keeps it', async () => {
  store.setDoc(drawing({ a: box(3, 3) }));
  const make = async () => {
    store.exec('Text', (doc, page) => [placeBasic(doc, page, 'text', 6, 3, 2, 0.3).id]);
    await open(store.sel[0]!);
  };
  await make();
  // Leaving the new box empty takes back its creation too: no shape, no undo step, and a drawing
  // that does not count as changed.
  await keys('{Escape}');
  expect([store.docPage.root, store.canUndo, store.dirty]).toEqual([['a'], false, false]);
  await make();
  // This closes the box for a moment while it is still empty. It must not be taken for one that
  // was given up, or there would be nothing left to type into.
  slots.outsideTextEdit!(() => undefined);
  await settled();
  await keys('x', '{Escape}');
  expect(textOf(store.sel[0]!)).toEqual([['x']]);
});

test('a text box is as high while it is typed as it is then', async () => {
  await edit([para('one')], { h: 0.3, beh: { isTextBox: true, textAutoHeight: true } });
  await keys('{Enter}two{Enter}three');
  const { height } = document.querySelector('.text-frame')!.getBoundingClientRect();
  // From pixels on the screen to inches, the unit of `h`: 96 CSS pixels make an inch, and the zoom
  // is taken out.
  const typed = height / 96 / store.zoom;
  await keys('{Escape}');
  expect(typed).toBeGreaterThan(0.6);
  expect(typed).toBeCloseTo(store.docPage.shapes.a!.h, 2);
});

test('an emptied line has no text, an emptied text box is gone, another shape keeps an empty paragraph', async () => {
  const box = { beh: { isTextBox: true } };
  await edit([para('note')], box, 'all');
  await keys('{Delete}{Escape}');
  expect(store.docPage.shapes.a).toBeUndefined();
  // A box that was empty when it was opened stays, in contrast to the one above whose text was
  // deleted. Any other shape keeps one paragraph without runs, and a line loses its text
  // altogether.
  await edit([para('')], box);
  await keys('{Escape}');
  expect(store.docPage.shapes.a).toBeDefined();
  await edit([para('shape')], {}, 'all');
  await keys('{Backspace}{Escape}');
  expect(textOf()).toEqual([[]]);
  await open('l');
  await keys('x{Escape}');
  expect(textOf('l')).toEqual([['x']]);
  await open('l', 'all');
  await keys('{Backspace}{Escape}');
  expect(store.docPage.shapes.l!.text).toBeUndefined();
});

test('the selected part is formatted, and steps go back and forth one by one', async () => {
  await edit([para('one two')], {}, 'all');
  const format = (kind: TextFormat, value?: string | number) => slots.formatEditorText!(kind, value);
  // Selects the first word and makes it bold. With the three formats below that gives four steps:
  // bold, size 20, size 30 and colour.
  await keys('{Home}{Control>}{Shift>}{ArrowRight}{/Shift}b{/Control}');
  format('size', 20);
  format('size', 30);
  format('color', '@accent1');
  expect(slots.caretStyle!()).toMatchObject({ bold: true, size: 30, italic: false, pos: 'normal' });
  run('undo');
  run('undo');
  // Two steps were taken back before, so two of these presses find a step and the other three must
  // do nothing. The two redos below then bring back bold and size 20. The word is trimmed later
  // because the selection may include the blank behind it.
  await keys('{Control>}zzzzz{/Control}');
  expect(editor().textContent).toBe('one two');
  expect(editor().querySelector('span')).toBeNull();
  await keys('{Control>}yy{/Control}', '{Escape}');
  const [[[word, style]]] = textOf() as [[[string, CharStyle]]];
  expect([word.trim(), style]).toEqual(['one', { bold: true, size: 20 }]);
});

test('a format that is painted on selected text is one step', async () => {
  await edit([para('one two')], {}, 'all');
  await keys('{Control>}i{/Control}');
  setPainter({ char: { bold: true, underline: true, size: 20, color: '#ff0000' } });
  paintSelectedText();
  // Painting replaces the format, so the italic from before is off. One undo takes back all four
  // painted properties and restores italic; the next removes that.
  expect([painter(), slots.caretStyle!()]).toMatchObject([null, { bold: true, italic: false, size: 20 }]);
  run('undo');
  expect(slots.caretStyle!()).toMatchObject({ bold: false, italic: true, underline: false, size: 12 });
  run('undo');
  expect(slots.caretStyle!()).toMatchObject({ italic: false });
});

test('formats take in fields, and capitals can be switched on and off', async () => {
  const f = { type: 'pageNumber' };
  await edit([{ runs: [{ t: 'page ' }, { t: '1', f }] }], {}, 'all');
  slots.formatEditorText!('bold');
  slots.formatEditorText!('smallCaps');
  slots.formatEditorText!('allCaps');
  // Selects the field alone, so capitals are switched off there and stay on `page `. The small
  // capitals from before were replaced by `allCaps` and do not come back.
  await keys('{ArrowRight}{Shift>}{ArrowLeft}{/Shift}');
  slots.formatEditorText!('allCaps');
  await keys('{Escape}');
  const s = { bold: true };
  expect(store.docPage.shapes.a!.text!.paras).toEqual([
    {
      runs: [
        { t: 'page ', s: { ...s, caps: 'all' } },
        { t: '1', f, s },
      ],
    },
  ]);
});

test('yellow is a colour', async () => {
  await edit([para('marked')], {}, 'all');
  slots.formatEditorText!('highlight', '#ffff00');
  slots.formatEditorText!('color', '#ff0000');
  const style = { color: '#ff0000', highlight: '#ffff00' };
  expect(slots.caretStyle!()).toMatchObject(style);
  await keys('{Escape}');
  expect(textOf()).toEqual([[['marked', style]]]);
  await open('a', 'all');
  // Removes the highlight, and the run ends up without that key. Where the shape's own style has a
  // highlight, the run needs an explicit null instead, as the test with `strike` shows.
  slots.formatEditorText!('highlight', 'transparent');
  await keys('{Escape}');
  expect(textOf()).toEqual([[['marked', { color: '#ff0000' }]]]);
});

test('the ribbon shows the format of the first letter that is selected, and of the caret', async () => {
  const loud: CharStyle = { size: 20, underline: true };
  const runs = [{ t: 'loud', s: loud }, { t: ' plain ' }, { t: 'end', s: { bold: true } }];
  await edit([{ runs }], {}, 'all');
  expect(slots.caretStyle!()).toMatchObject({ ...loud, bold: false });
  slots.formatEditorText!('italic');
  expect(slots.caretStyle!()).toMatchObject({ ...loud, italic: true });
  // Puts the caret right behind `loud`, where it has the format of the letter before it. Once the
  // blank behind it is selected, the first selected letter counts, which is plain.
  await keys('{Home}{ArrowRight}{ArrowRight}{ArrowRight}{ArrowRight}');
  expect(slots.caretStyle!()).toMatchObject(loud);
  await keys('{Shift>}{ArrowRight}{/Shift}');
  expect(slots.caretStyle!()).toMatchObject({ size: 12, underline: false });
  await edit([{ runs }]);
  expect(slots.caretStyle!()).toMatchObject({ size: 12, bold: true });
});

test('what the whole text has can be taken from a part, and is there for new text', async () => {
  const style = { char: { underline: true, strike: true, highlight: '#00ff00' } };
  await edit([para('one two')], { style });
  await keys('{Home}{Control>}{Shift>}{ArrowRight}{/Shift}{/Control}');
  // The line comes from the style of the shape, so leaving the key out would not remove it. The
  // run must say `false`, and null for the highlight, to override the shape.
  slots.formatEditorText!('underline');
  slots.formatEditorText!('highlight', 'transparent');
  await keys('{Escape}');
  expect(textOf()).toEqual([
    [[expect.stringMatching(/^one ?$/), { underline: false, highlight: null }], expect.any(String)],
  ]);
  await edit([para('')], { style });
  await keys('new{Escape}');
  expect(textOf()).toEqual([['new']]);
});

test('formats chosen at the caret are those of what is typed next, a size stays with raised letters', async () => {
  await edit([para('a')]);
  slots.formatEditorText!('color', '@accent2');
  slots.formatEditorText!('font', 'Arial');
  slots.formatEditorText!('size', 20);
  slots.formatEditorText!('bold');
  expect(slots.caretStyle!()).toMatchObject({ font: 'Arial', size: 20, bold: true });
  // The second call switches bold off again before anything is typed. Font, size and colour stay
  // chosen for the next letter, so `b` gets these without bold.
  slots.formatEditorText!('bold');
  await keys('b');
  expect(slots.caretStyle!()).toMatchObject({ font: 'Arial', size: 20, bold: false });
  await keys('{Shift>}{ArrowLeft}{/Shift}');
  slots.formatEditorText!('super');
  slots.formatEditorText!('size', 30);
  await keys('{Escape}');
  expect(textOf()).toEqual([['a', ['b', { color: '@accent2', font: 'Arial', pos: 'super', size: 30 }]]]);
});

test('a size that is chosen before Enter is that of the next line', async () => {
  await edit([para('a')]);
  slots.formatEditorText!('size', 20);
  // No letter takes up the chosen size before Enter, so it has to pass to the new paragraph.
  await keys('{Enter}b{Escape}');
  expect(textOf()).toEqual([['a'], [['b', { size: 20 }]]]);
});

test('a raised letter has its line where it stands, and loses it again', async () => {
  await edit([{ runs: [{ t: 'm' }, { t: '2', s: { underline: true, pos: 'super' } }] }]);
  const raised = document.querySelector('.text-editor [style*="vertical-align"]')!;
  // The underline must be on the raised element itself; from an element around it, the line would
  // be drawn at the height of the normal text.
  expect(getComputedStyle(raised).textDecorationLine).toBe('underline');
  await keys('{Shift>}{ArrowLeft}{/Shift}');
  slots.formatEditorText!('underline');
  await keys('{Escape}');
  expect(textOf()).toEqual([['m', ['2', { pos: 'super' }]]]);
});

test('undo in the text leaves the fields of the window alone', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  await keys('search');
  await edit([para('a')]);
  // More undos than there are steps. The surplus must not reach the browser's own undo, which
  // could take back `search` in the field.
  await keys('b', '{Control>}zzz{/Control}');
  expect([editor().textContent, field.value, document.activeElement]).toEqual(['a', 'search', editor()]);
  field.remove();
  await keys('{Escape}');
});

test('a copied part keeps its formats and fields where it is pasted, whatever the zoom', async () => {
  const date = { type: 'prop', arg: 'x' };
  const style = { color: '@accent1', size: 18 };
  await edit(
    [
      {
        runs: [
          { t: 'a ', s: style },
          { t: '1', f: date },
        ],
      },
      para('last'),
    ],
    {},
    'all',
  );
  await userEvent.copy();
  await keys('{Escape}');
  // The copy was made at zoom 1 and is pasted at 2. The size must still be 18 points and not one
  // read from scaled pixels. The field arrives with its type and argument but without its old
  // text.
  store.zoom = 2;
  await open('l');
  await userEvent.paste();
  await keys('{Escape}');
  expect(textOf('l')).toEqual([
    [
      ['a ', style],
      ['', date],
    ],
    ['last'],
  ]);
});

test('other programs get the colour of a text unless it needs a dark shape behind it', async () => {
  // Gives the text colours in the HTML that a copy event receives. The character before `color` in
  // the pattern keeps `background-color` out, and `slice(8)` cuts off that character and `color:
  // `. White from the shape is left out, as it would vanish on paper, while red from the run
  // itself stays.
  const colors = async (color: string, runs: TextRun[]) => {
    await edit([{ runs }], { style: { char: { color } } }, 'all');
    const clipboardData = new DataTransfer();
    editor().dispatchEvent(new ClipboardEvent('copy', { clipboardData, cancelable: true }));
    return clipboardData
      .getData('text/html')
      .match(/[; "]color: [^;]+/g)
      ?.map(css => css.slice(8));
  };
  expect(await colors('#ffffff', [{ t: 'a' }, { t: 'b', s: { color: '#ff0000' } }])).toEqual(['rgb(255, 0, 0)']);
  expect(await colors('#000080', [{ t: 'a' }])).toEqual(['rgb(0, 0, 128)']);
});

test('letters take the fill along only where they stand beside it', async () => {
  const style = { fill: { type: 'solid' as const, color: '#204080' }, char: { color: '#ffffff' } };
  await edit([para('Fits')], { style, h: 0.3 });
  expect(editor().style.filter).toBe('');
  // At a height of 0.3 one short line fits in the box, and this text does not. Only then do the
  // letters get a shadow in the fill colour, so that white ones can be read beside it.
  await keys(' and now it stands over the box, far below its lower edge, since its letters have given way enough');
  expect(editor().style.filter).toContain('drop-shadow');
  await keys('{Escape}');
});

describe('the letters stand where the drawing has them', () => {
  type Spot = [character: string, x: number, y: number];

  const centre = ({ x, y, width, height }: DOMRect) => new DOMPoint(x + width / 2, y + height / 2);

  function drawnLetters(): Spot[] {
    // Takes both `text` and `tspan`, then keeps those without children, as the text of a parent
    // would count the letters of its parts twice.
    const texts = [...document.querySelectorAll<SVGTextContentElement>('[data-sid=a] :is(text, tspan):not([data-b])')];
    return texts
      .filter(element => element.childElementCount === 0 && !element.closest('[data-again]'))
      .flatMap(element =>
        [...element.textContent!].flatMap((character, i): Spot[] => {
          if (!character.trim()) return [];
          // The extent is in the coordinates of the element, before rotation and zoom. The matrix
          // brings its centre to the screen, where it can be compared with the rectangles from the
          // editor.
          const { x, y } = centre(element.getExtentOfChar(i)).matrixTransform(element.getScreenCTM()!);
          return [[character, x, y]];
        }),
      );
  }

  function editedLetters(): Spot[] {
    const spots: Spot[] = [];
    const texts = document.createTreeWalker(editor(), NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
      const { data } = texts.currentNode as Text;
      for (let i = 0; i < data.length; i++) {
        // Blanks are passed over in both lists, so a blank at a line break cannot shift the pairs.
        if (!data[i]!.trim()) continue;
        range.setStart(texts.currentNode, i);
        range.setEnd(texts.currentNode, i + 1);
        const { x, y } = centre(range.getBoundingClientRect());
        spots.push([data[i]!, x, y]);
      }
    }
    return spots;
  }

  const text = 'The well-known state-of-the-art fox jumps over a/b/c and the lazy dog';
  const short = 'Two lines of text here';
  const sizes = [
    { t: 'Large ', s: { size: 20 } },
    { t: 'and then small text that goes on', s: { size: 8 } },
  ];
  const raised = [
    { t: 'E = mc' },
    { t: '2', s: { pos: 'super' as const } },
    { t: ' H' },
    { t: '2', s: { pos: 'sub' as const } },
  ];
  const list: ParaStyle = { bullet: '•', indentLeft: 14, indentFirst: -10, align: 'left' };
  const tabs: ParaStyle = {
    align: 'left',
    tabs: [
      { pos: 60, align: 'right' },
      { pos: 90, align: 'left' },
    ],
  };
  const at = (block: BlockStyle, para: ParaStyle = {}): Partial<Shape> => ({ style: { block, para } });

  /** Shapes may say how many pixels are near enough, where that is more than one. */
  test.each<[string, TextPara[], Partial<Shape>, number?]>([
    ['in the middle', [para(text)], {}],
    ['left and top', [para(text)], at({ vAlign: 'top' }, { align: 'left' })],
    [
      'right and bottom, with margins',
      [para(text)],
      at({ vAlign: 'bottom', marginL: 20, marginB: 1 }, { align: 'right' }),
    ],
    ['justified', [para(text)], at({}, { align: 'justify' }), 6],
    ['in a word that is too long', [para('Donaudampfschifffahrtsgesellschaftskapitaen')], {}],
    [
      'below a title',
      [para('Title', { align: 'center' }), para('My well-known-to-everybody-here', { align: 'left' })],
      {},
    ],
    ['in letters that give way to a long word', [para('Internal Communications')], { w: 0.95 }],
    ['in a list whose letters give way', [para('Internal', list), para('Communication', list)], { w: 1.1 }],
    ['without blanks', [para('图表编辑器可以在原地编辑文本并且保持行')], {}],
    ['beyond the shape', [para(text)], { h: 0.3 }],
    ['in several sizes', [{ runs: sizes }], {}, 2],
    ['raised and lowered', [{ runs: raised }], {}],
    ['in wide capitals', [para(short)], { style: { char: { caps: 'all', spacing: 2 } } }],
    ['in a list', [para(short, list), para('One', list)], {}],
    ['around a tab that ends a line', [para('lot more text than it had,\tand a', list)], {}],
    ['behind tabs', [para('a\tb\tc', tabs), para('aa\tbb\tcc', tabs)], {}],
    [
      'between paragraphs',
      [para('a', { spaceAfter: 9 }), para(short, { spaceBefore: 6, lineSpacing: 1.5, align: 'left' })],
      {},
    ],
    ['turned', [para(short)], { angle: 30 }],
    ['mirrored and turned', [para(short)], { angle: 200, flipX: true }],
    ['upwards', [para(short)], at({ direction: 'vertical' })],
    ['in a text block of its own', [para(short)], { textBlock: { x: 0.2, y: 1, w: 1, h: 0.6, angle: 90 } }],
  ])('%s', async (_, paras, more, near = 1) => {
    await edit(paras, more);
    // Measured while the text is open; the drawn letters are read after it has closed and the
    // shape has been drawn again.
    const edited = editedLetters();
    await keys('{Escape}');
    await settled();
    const drawn = drawnLetters();
    const letters = (spots: Spot[]) => spots.map(([character]) => character.toLowerCase()).join('');
    // Comes before the distances, since letters are paired by their index. Case is ignored because
    // a style can show small letters as capitals.
    expect(letters(edited)).toBe(letters(drawn));
    // Collects the letters that are further off than `near`, with their distance across and down,
    // so a failure names each of them.
    const far = edited.flatMap(([character, x, y], i) => {
      const [dx, dy] = [x - drawn[i]![1], y - drawn[i]![2]];
      return Math.hypot(dx, dy) > near ? `${character} ${dx.toFixed(2)} ${dy.toFixed(2)}` : [];
    });
    expect(far).toEqual([]);
  });
});
