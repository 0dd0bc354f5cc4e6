import { beforeEach, describe, expect, test, vi } from 'vitest';
import { followHyperlink } from '../../canvas/menus/follow-hyperlink.ts';
import { followCells } from '../../core/cells/rename-cells.ts';
import { dblClickHooks, dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { MacroStep, Master, Shape } from '../../core/types/index.ts';
import { setBridge } from '../../lib/bridge.ts';
import { def, run, runForDrawing, runsForDrawing } from '../../ui/commands.ts';
import '../edit/index.ts';
import { nudge } from '../edit/typing.ts';
import '../families/move-and-copy.ts';
import '../families/sheets.ts';
import { runShapeFormula } from './actions.ts';
import './index.ts';
import { macroText, parseMacro } from './macro-text.ts';
import { playMacro } from './player.ts';
import { macroByName, pauseRecording, recorder, startRecording, stopRecording } from './recorder.ts';

const asked = vi.fn();
// Keeps the argument together with runsForDrawing(), so a test can tell a step that a macro or
// formula ran (true) from one that the user ran (false). The label ends in points because isNamed
// drops them: a formula can call this command "take note".
def('note', { label: 'Take Note...', run: arg => asked(arg, runsForDrawing()) });
def('runMacro', { label: 'Run Macro', run: name => playMacro(macroByName(name)!) });
def('selectShapes', { label: 'Select Shapes', run: (ids: string[]) => store.select(ids) });

/**
 * writeCells does its work in a setTimeout without a delay; 5 ms is later than that, so awaited
 * writes are in the store when a test goes on.
 */
const nextTurn = () => new Promise(done => setTimeout(done, 5));
const shape = (id = 'a') => store.docPage.shapes[id]!;

/**
 * Shape a, 1 by 1 at (2, 2), carries the events, and b beside it is what they write to. Loading
 * goes through setDoc because the formulas that a drawing is loaded with are marked 'here' in
 * brought-in.ts, and those may write to other shapes without leave.
 */
function open(events = {}, macros: Record<string, MacroStep[]> = {}): void {
  const doc = drawing({ a: box(2, 2, 1, 1, { events }), b: box(5, 2) });
  store.setDoc({ ...doc, macros: Object.entries(macros).map(([name, steps]) => ({ name, steps })) });
}

beforeEach(() => {
  open();
  store.toast = null;
  asked.mockClear();
});

describe('recording', () => {
  // Undo, note without an argument and note with a click event leave no step, and neither does
  // italic, which runs between the two calls of pauseRecording: the second call resumes. What
  // stays is the selection, bold twice and note 1, hence 4 steps.
  test('keeps the commands that can be run again, and the selection when it changes', () => {
    startRecording('Fat');
    store.select(['a', 'b']);
    run('bold');
    run('bold');
    run('undo');
    run('note');
    run('note', new Event('click'));
    pauseRecording();
    run('italic');
    pauseRecording();
    run('note', 1);
    stopRecording();
    expect(store.toast?.text).toBe('Macro Fat saved with 4 steps.');
    expect(macroByName('FAT')!.steps).toEqual([
      { cmd: 'selectShapes', arg: ['a', 'b'] },
      { cmd: 'bold' },
      { cmd: 'bold' },
      { cmd: 'note', arg: 1 },
    ]);
    // Saving the macro changes the document, so it is an undo step of its own.
    expect([recorder.on, store.undoLabel]).toEqual([false, 'Record Macro']);
  });

  // Shape a is selected before the recording starts and duplicate selects its copy by itself, so
  // neither gives a selectShapes step. Only the later choice of b does, and it stands right before
  // the bold that needs it.
  test('what was selected before, and what commands select, is for the macro to find', async () => {
    store.select(['a']);
    startRecording('Copies');
    run('bold');
    run('duplicate');
    await nextTurn();
    run('effects', { glow: null });
    store.select(['b']);
    run('bold');
    stopRecording();
    expect(macroByName('Copies')!.steps).toEqual([
      { cmd: 'bold' },
      { cmd: 'duplicate' },
      { cmd: 'effects', arg: { glow: null } },
      { cmd: 'selectShapes', arg: ['b'] },
      { cmd: 'bold' },
    ]);
  });

  // The first duplicate is undone and gone. Then come bold, duplicate and italic; two undos take
  // back italic and duplicate, and the redo returns only duplicate. So bold and duplicate remain,
  // and the copy is called 'new 1/1' although another duplicate ran before it.
  test('has no steps that were undone, unless they came back', async () => {
    const go = async (cmd: string) => {
      run(cmd);
      await nextTurn();
    };
    store.select(['a']);
    startRecording('Copies');
    for (const cmd of ['duplicate', 'undo', 'bold', 'duplicate', 'italic', 'undo', 'undo', 'redo']) await go(cmd);
    store.select(['a', ...store.sel]);
    await go('group');
    stopRecording();
    expect(macroByName('Copies')!.steps).toEqual([
      { cmd: 'bold' },
      { cmd: 'duplicate' },
      { cmd: 'selectShapes', arg: ['a', 'new 1/1'] },
      { cmd: 'group' },
    ]);
  });

  // Ids of shapes made during the recording mean nothing in a later run, so the step names the
  // first copy 'new 1/1'. The "Sheet.1!" within quotes is text and no reference, and has to stay
  // as it is; multiplied by 0, it doesn't change the width.
  test('formulas call the shapes that the macro makes, not those that had their numbers', async () => {
    store.select(['a']);
    startRecording('Tied');
    run('duplicate');
    await nextTurn();
    const [base] = store.sel;
    run('duplicate');
    await nextTurn();
    run('setCellFormula', { cell: 'Width', formula: `Sheet.${base!.slice(1)}!Width*2+0*LEN("Sheet.1!")` });
    await nextTurn();
    stopRecording();
    const steps = macroByName('Tied')!.steps;
    expect(steps.at(-1)!.arg).toEqual({ cell: 'Width', formula: `'new 1/1'!Width*2+0*LEN("Sheet.1!")` });

    store.select(['a']);
    await playMacro({ name: 'Tied', steps });
    // Playing makes two more shapes, which are the last keys of the page: the copy and the copy of
    // that copy. The formula of the second has to point to the first of this run, not to the one
    // from the recording.
    const [again, tied] = Object.keys(store.docPage.shapes).slice(-2);
    expect(shape(tied).fx?.Width).toBe(`Sheet.${again!.slice(1)}!Width*2+0*LEN("Sheet.1!")`);
  });

  // Both calls name the shape that is selected at that moment, first a and then its copy, so the
  // recorded steps leave the shape out and keep only the name of the action. The waits let SETF
  // write before the next command runs.
  test('actions of shapes run for the shape that is selected when the macro runs', async () => {
    store.exec('Action', (_doc, page) => {
      page.shapes.a!.actions = [{ name: 'Wide', menu: 'Wide', action: 'SETF(GetRef(Width),3)' }];
    });
    store.select(['a']);
    startRecording('Wider');
    run('runShapeAction', { shape: 'a', name: 'Wide' });
    await nextTurn();
    run('duplicate');
    await nextTurn();
    run('runShapeAction', { shape: store.sel[0], name: 'Wide' });
    await nextTurn();
    stopRecording();
    const steps = macroByName('Wider')!.steps;
    const action = { cmd: 'runShapeAction', arg: { name: 'Wide' } };
    expect(steps).toEqual([action, { cmd: 'duplicate' }, action]);
  });

  // The shape selected last is the first of two copies, so the step has to tell it from the second
  // one, not merely mean "the copy".
  test('shapes that a macro makes are selected again when it runs, on any page', async () => {
    store.select(['a']);
    startRecording('Pair');
    run('duplicate');
    await nextTurn();
    const [copy] = store.sel;
    store.select(['a']);
    run('duplicate');
    await nextTurn();
    store.select([copy!]);
    run('bold');
    await nextTurn();
    stopRecording();
    const pair = macroByName('Pair')!;
    expect(pair.steps.slice(-2)).toEqual([{ cmd: 'selectShapes', arg: ['new 1/1'] }, { cmd: 'bold' }]);

    // Playing starts from b. Of the two shapes that were not there before, the first must end up
    // selected and bold and the second must not be bold.
    const had = Object.keys(store.docPage.shapes);
    store.select(['b']);
    await playMacro(pair);
    const [first, second] = Object.values(store.docPage.shapes).filter(({ id }) => !had.includes(id));
    expect([store.sel, first?.style?.char?.bold, second?.style?.char?.bold]).toEqual([[first!.id], true, undefined]);
  });

  test('a command that only opens its dialog is no step', async () => {
    // Opens its dialog for every answer but 'Yes'. Two of the three runs below only open it, one
    // of them even with an argument, and only the third becomes a step.
    def('ask', { label: 'Ask', run: answer => answer !== 'Yes' && store.openDialog('ask', { tab: answer }) });
    startRecording('Asked');
    for (const tab of [undefined, 'size']) {
      run('ask', tab);
      await nextTurn();
    }
    run('ask', 'Yes');
    store.closeDialog();
    stopRecording();
    expect(macroByName('Asked')!.steps).toEqual([{ cmd: 'ask', arg: 'Yes' }]);
  });

  // The edit goes straight to store.exec, so there is no command to keep. The user hears of it
  // while recording goes on, not when the macro later fails to do it.
  test('tells at once of an edit that no command made', async () => {
    startRecording('Gap');
    run('bold');
    await nextTurn();
    expect(store.toast?.text).toContain('Recording macro');
    store.exec('Stretch', (_, page) => {
      page.shapes.a!.w = 3;
    });
    await nextTurn();
    expect(store.toast).toMatchObject({ text: '"Stretch" can\'t be recorded. The macro goes on without it.' });
    stopRecording();
  });

  // Names are compared without regard to case: 'ONE' replaces 'One' and goes to the end of the
  // list, while 'two' stays.
  test('a macro takes the place of its namesake', () => {
    open({}, { One: [], two: [] });
    startRecording('ONE');
    stopRecording();
    expect(store.doc.macros!.map(macro => macro.name)).toEqual(['two', 'ONE']);
  });
});

describe('playing', () => {
  // The macro is called 'm' and its step asks for 'M', so the check for a call of itself must
  // ignore case too. Skipping is no failure: the macro goes on to note 2 and gives true.
  test('runs the steps in order and skips a step that calls the macro itself', async () => {
    const steps = [
      { cmd: 'note', arg: 1 },
      { cmd: 'runMacro', arg: 'M' },
      { cmd: 'note', arg: 2 },
    ];
    expect(await playMacro({ name: 'm', steps })).toBe(true);
    expect(asked.mock.calls).toEqual([
      [1, true],
      [2, true],
    ]);
    // Once the macro has ended, a command counts as the user's again.
    run('note', 3);
    expect(asked).toHaveBeenLastCalledWith(3, false);
  });

  // Italic is one step and the whole macro another, hence two labels. One undo takes back bold and
  // the move from x 3 to 2 but leaves italic, and one redo brings both back.
  test('is taken back by one Undo', async () => {
    store.select(['a']);
    run('italic');
    await playMacro({ name: 'Both', steps: [{ cmd: 'bold' }, { cmd: 'moveShapes', arg: { dx: 1, dy: 0 } }] });
    expect(store.undoLabels()).toHaveLength(2);
    store.undo();
    expect(shape()).toMatchObject({ x: 2, style: { char: { italic: true } } });
    expect(shape().style!.char).not.toHaveProperty('bold');
    store.redo();
    expect(shape()).toMatchObject({ x: 3, style: { char: { bold: true } } });
  });

  // Steps are counted from 1 in the message, and the false tells the caller that the macro didn't
  // get to its end.
  test('stops at a command that does not exist', async () => {
    expect(await playMacro({ name: 'm', steps: [{ cmd: 'note', arg: 1 }, { cmd: 'gone' }] })).toBe(false);
    expect(store.toast?.text).toBe('Macro m stopped at step 2: there is no command gone.');
  });

  test('tells when the shapes that it selects are on another page', async () => {
    await playMacro({ name: 'Far', steps: [{ cmd: 'selectShapes', arg: ['gone', 'new 1.1'] }, { cmd: 'bold' }] });
    expect(store.toast?.text).toBe('Step 1 of macro Far selects shapes that are not on this page.');
  });

  // Neither macro calls itself directly, so skipping such steps doesn't help here; a limit on the
  // depth ends it. The empty macro afterwards gives true, which shows that the depth was counted
  // down again.
  test('macros that call each other come to an end', async () => {
    open({}, { a: [{ cmd: 'runMacro', arg: 'b' }], b: [{ cmd: 'runMacro', arg: 'a' }] });
    await playMacro(macroByName('a')!);
    expect(store.toast?.text).toBe('Macros are calling each other too deeply.');
    expect(await playMacro({ name: 'c', steps: [] })).toBe(true);
  });
});

// 14 and {"a": 1} are read as JSON. Arial Narrow is not JSON, so it stays text; macroText writes
// it with quotes, and reading that gives the same steps again.
test('a macro is typed as text', () => {
  const text = '# Note\nfontSize 14\n\nfontName Arial Narrow\nnote {"a": 1}\n\'end\nbold';
  const { steps } = parseMacro(text);
  expect(steps).toEqual([
    { cmd: 'fontSize', arg: 14 },
    { cmd: 'fontName', arg: 'Arial Narrow' },
    { cmd: 'note', arg: { a: 1 } },
    { cmd: 'bold' },
  ]);
  expect(parseMacro(macroText(steps)).steps).toEqual(steps);
  // "!" doesn't begin with a name at all, while "bolder" below has the form of a name that no
  // command bears. Steps before the mistake are kept.
  expect(parseMacro('bold\n!')).toEqual({
    steps: [{ cmd: 'bold' }],
    error: "Line 2 doesn't start with a command name.",
  });
  expect(parseMacro('bolder').error).toBe('Line 1: there is no command bolder.');
});

describe('formulas of shapes', () => {
  // The first SETF has a number where a reference belongs, so the formula gives an error, which is
  // shown because runShapeFormula counts as a click by default. In the second one both cells are
  // gathered and written together.
  test('set cells of other shapes after the running step', async () => {
    runShapeFormula(shape(), 'SETF(3, 3)');
    expect(store.toast?.text).toContain('#REF!');
    runShapeFormula(shape(), 'SETF(GETREF(b!Width), 3)+SETF("User.Own", 4)');
    // Still the old width: the write waits until the running step is over.
    expect(shape('b').w).toBe(1);
    await nextTurn();
    expect([shape('b').w, shape().user, store.undoLabel]).toEqual([3, { Own: '4' }, 'Set Cell']);
  });

  // 1023.4 is rounded to 1023. The calling shape is selected first, so the command works on a,
  // which is then gone; that is why the second call uses b. For 7 there is no entry, and the user
  // is told so.
  test('run commands by their Visio numbers', () => {
    runShapeFormula(shape(), 'DOCMD(1023.4)');
    expect(shape()).toBeUndefined();
    runShapeFormula(shape('b'), 'DOCMD(7)');
    expect(store.toast?.text).toBe('Visio command 7 has no match in Orvandel.');
  });

  // Only http, https and mailto in any case count as addresses. The other two are taken for names
  // of pages, and the toast is about the last of them. Both opened addresses stand in the formula
  // as they are, so nobody is asked.
  test('open web addresses and nothing else', () => {
    const openExternal = vi.fn(async () => undefined);
    const restore = setBridge({ openExternal });
    for (const address of ['HTTPS://example.com', 'file:///etc/passwd', 'mailto:a@b.c', 'x.exe'])
      runShapeFormula(shape(), `HYPERLINK("${address}")`);
    // A macro that runs the action of a shape is no click.
    def('act', { run: () => runShapeFormula(shape(), 'HYPERLINK("https://example.com/?"&USERNAME())') });
    // Within runForDrawing, followLink opens nothing, even though byItself is false.
    runForDrawing('act');
    restore();
    expect(openExternal.mock.calls).toEqual([['HTTPS://example.com'], ['mailto:a@b.c']]);
    expect(store.toast?.text).toBe('There is no page named x.exe.');
  });

  test.each(['RUNMACRO', 'CALLTHIS', 'RUNADDON', 'RUNADDONWARGS'])(
    '%s runs macros and commands only when they are trusted',
    async name => {
      // One call finds a macro by its name, the other a command by its label without the points,
      // with "x" as its argument.
      open({ dblClick: `${name}("m")+${name}("take note", "x")` }, { m: [{ cmd: 'note', arg: 1 }] });
      const doubleClick = () => [...dblClickHooks].some(hook => hook(shape()));
      store.macrosTrusted = false;
      // True only says that the shape has a formula for this event, not that anything ran. Without
      // leave the bar appears, note isn't called, and a isn't even selected.
      expect(doubleClick()).toBe(true);
      await nextTurn();
      expect([asked.mock.calls, store.macroBar, store.sel]).toEqual([[], true, []]);
      store.macrosTrusted = true;
      doubleClick();
      await nextTurn();
      // Sorted, so the test doesn't depend on which of the two calls gets to note first.
      expect(asked.mock.calls.toSorted()).toEqual([
        [1, true],
        ['x', true],
      ]);
    },
  );

  // NAME() gives a, so the address is put together when the formula runs. Messages and opened
  // addresses land in one list: with answer 1 there is only the message, with answer 0 the same
  // address follows as opened.
  test('show an address that they put together before it is opened', async () => {
    const calls: unknown[] = [];
    let answer = 1;
    const restore = setBridge({
      openExternal: async address => void calls.push(address),
      message: async ({ detail }) => {
        calls.push(detail?.split('\n')[0]);
        return answer;
      },
    });
    open({ dblClick: 'HYPERLINK("https://example.com/?"&NAME())' });
    const doubleClick = async () => {
      for (const hook of dblClickHooks) hook(shape());
      await nextTurn();
    };
    await doubleClick();
    expect(calls).toEqual(['https://example.com/?a']);
    answer = 0;
    await doubleClick();
    expect(calls.slice(1)).toEqual(['https://example.com/?a', 'https://example.com/?a']);
    // Which of several fixed ones is opened says something too.
    open({ dblClick: 'HYPERLINK(IF(NAME()="a", "https://example.com/a", "https://example.com/b"))' });
    // Both addresses are plain texts, but the argument of HYPERLINK is the IF and no text, so
    // isFixed says no. The last entry but one is therefore the message that came before opening.
    await doubleClick();
    expect(calls.at(-2)).toBe('https://example.com/a');
    restore();
  });

  // Both events run with byItself set. SETF may write to b because the formula was loaded with the
  // drawing; HYPERLINK needs a click, and DOCMD and OPENTEXTWIN need leave. The toast stays empty
  // since nobody asked for any of it.
  test('set cells and show pages by themselves, and nothing else', async () => {
    const openExternal = vi.fn(async () => undefined);
    const restore = setBridge({ openExternal });
    const deeds = [
      'SETF(GETREF(b!Width), 3)',
      'HYPERLINK("https://example.com/?"&USERNAME())',
      'DOCMD(1025)',
      'OPENTEXTWIN()',
    ];
    open({ drop: deeds.join('+'), xfmod: deeds.join('+') });
    store.macrosTrusted = false;
    for (const hook of dropHooks) hook('a', {} as Master);
    store.preview((_, page) => {
      page.shapes.a!.x += 1;
    });
    store.commitPreview('Move Shapes', ['a']);
    await nextTurn();
    restore();
    expect(shape('b').w).toBe(3);
    expect([openExternal.mock.calls, store.sel, store.editing, store.toast]).toEqual([[], ['a'], null, null]);
  });

  // Each row gives what the pasted shape carries and whether trust survives it. Spelling must not
  // hide a call: lower case, a space or a point before the bracket, and the long s, whose capital
  // is S, all count. A function name within quotes is only text, and OPENTEXTWIN runs no command.
  test.each<[string, Partial<Shape>, boolean]>([
    ['an event', { events: { xfmod: 'DOCMD(1023)+DOCMD(1004)' } }, false],
    ['an action', { actions: [{ menu: 'Do', action: 'runaddon ("x")' }] }, false],
    ['a name as the parser takes it', { events: { xfmod: 'DOCMD.(1025)+DOCMD.(1004)' } }, false],
    ['a letter that is another one in capitals', { events: { dblClick: 'CALLTHI\u017f("newPage")' } }, false],
    ['a text that only speaks of it', { fx: { 'User.A': '"DOCMD(1004)"' } }, true],
    ['a cell that an action asks', { fx: { 'User.A': 'RUNMACRO("m")' } }, false],
    ['a double-click that opens the text', { events: { dblClick: 'OPENTEXTWIN()' } }, true],
  ])('of a pasted shape take the drawing’s trust away: %s', (_name, brought, trusted) => {
    const put = (id: string) =>
      store.exec('Paste', (_, page) => {
        page.shapes[id] = { ...box(1, 1)(id, page), ...brought };
        page.root.push(id);
      });
    store.macrosTrusted = true;
    put('c');
    expect(store.macrosTrusted).toBe(trusted);
    // The user has allowed it; a copy of the shape brings nothing new.
    store.macrosTrusted = true;
    // The formulas of the copy are known by their keys since the first paste, so askAgain isn't
    // called a second time.
    put('d');
    expect(store.macrosTrusted).toBe(true);
  });

  // Changing a shape that was there before, with the same master, counts as the user's own work
  // and leaves the trust alone.
  test('that were written here need no permission, unless a formula wrote them', async () => {
    store.exec('Edit', (_, page) => {
      page.shapes.a!.events = { dblClick: 'DOCMD(1025)' };
    });
    expect(store.macrosTrusted).toBe(true);
    // No search of the drawing finds DOCMD here, as its name is joined only when the formula runs.
    // setCell looks at the finished text and takes the trust away at once, before the cell is
    // written, so there is no need to wait.
    runShapeFormula(shape(), 'SETF(GETREF(User.B), "DOC"&"MD(1004)")');
    expect(store.macrosTrusted).toBe(false);
  });

  test.each([
    ['the whole cell', 'SETF(GETREF(Hyperlink.Row_1), """https://example.com/?""&b!TheText")', true],
    ['its short name, as a text', 'SETF(GETREF(Hyperlink.Row_1), """https://example.com/""")', true],
    ['its row', 'SETF(GETREF(hyperlink.l.address), """https://example.com/""")', true],
    ['its description', 'SETF(GETREF(Hyperlink.Row_1.Description), """There""")', false],
  ])('make a link show where it leads before it is opened: %s', async (_name, formula, isShown) => {
    const message = vi.fn(async () => 1);
    const restore = setBridge({ message, openExternal: async () => undefined });
    const doc = drawing({ a: box(2, 2, 1, 1, { links: [{ id: 'l', address: 'https://a.org' }] }), b: box(5, 2) });
    store.setDoc(doc);
    runShapeFormula(shape(), formula);
    await nextTurn();
    // The link of a copy remembers too, and so does one whose formula is gone.
    const { fx: _, ...copy } = shape();
    // Without fx there is no formula left to look at, so the mark has to be kept with the link
    // itself.
    await followHyperlink(copy as Shape);
    restore();
    expect(message.mock.calls.length > 0).toBe(isShown);
  });

  // The formula of a was written here and sets User.N of b; that of c was pasted and sets the
  // width of b and a cell of its own. The width of b is protected at first, so leave and
  // protection are tested one after the other.
  test('of a pasted shape write to others only with leave, those written here also without', async () => {
    const cells = ['User.N', 'Width'].map(cell => `SETF(GETREF(b!${cell}), 3)`);
    const put = (id: string, events: Shape['events']) =>
      store.exec('Paste', (_, page) => {
        page.shapes[id] = { ...box(1, 1)(id, page), events };
        page.root.push(id);
      });
    store.exec('Edit', (_, page) => {
      page.shapes.a!.events = { xfmod: cells[0]! };
      page.shapes.b!.prot = { width: true };
    });
    const move = async (id: string) => {
      store.select([id]);
      nudge(1, 0);
      await nextTurn();
      return [shape('b').user?.N, shape('b').w];
    };
    put('c', { xfmod: `${cells[1]}+SETF(GETREF(User.Own), 1)` });
    expect(store.macrosTrusted).toBe(false);
    // The SETF to b is refused, so the one to c's own cell is dropped as well.
    expect(await move('c')).toEqual([undefined, 1]);
    // Half of an event would say something false.
    expect(shape('c').user).toBeUndefined();
    expect(await move('a')).toEqual(['3', 1]);
    // With leave it does, but what is protected stays as it is.
    store.macrosTrusted = true;
    // Leave doesn't lift protection: the width stays 1, and since the event is written whole or
    // not at all, User.Own stays unset too.
    expect(await move('c')).toEqual(['3', 1]);
    expect(shape('c').user).toBeUndefined();
    store.exec('Edit', (_, page) => {
      delete page.shapes.b!.prot;
    });
    const { length } = store.undoStack;
    expect(await move('c')).toEqual(['3', 3]);
    // Only one step more: what the event writes is joined to the nudge that caused it, and one
    // undo takes back both.
    expect([shape('c').user, store.undoStack.length]).toEqual([{ Own: '1' }, length + 1]);
    // The same drawing comes back from a file.
    store.setDoc(store.doc, { path: '/d/plan.orvandel' });
    store.exec('Edit', (_, page) => {
      page.shapes.b!.w = 2;
    });
    // Loading with a path ends the leave that was given before, so b keeps the width 2 from the
    // edit above.
    expect(await move('c')).toEqual(['3', 2]);
  });

  test.each([
    ['the cell', 'SETF(GETREF(Nothing), 1)'],
    ['the shape', 'SETF(GETREF(Sheet.99!Width), 1)'],
    ['the value', 'SETF(GETREF(Width), ThePage!User.Nothing)'],
  ])(
    'write all cells of an event or none, where %s is missing; an action writes what it can in one step',
    async (_, bad) => {
      // The two good writes come first, so an event that wrote as it went along would leave A and
      // B behind.
      const both = `SETF(GETREF(User.A), 1)+SETF(GETREF(User.B), 2)+${bad}`;
      open({ xfmod: both });
      store.select(['a']);
      nudge(1, 0);
      await nextTurn();
      expect(shape().user).toBeUndefined();
      const { length } = store.undoStack;
      runShapeFormula(shape(), both);
      await nextTurn();
      // An action was asked for by the user, so the bad part is passed over and A and B are
      // written, together in one undo step.
      expect([shape().user, store.undoStack.length]).toEqual([{ A: '1', B: '2' }, length + 1]);
    },
  );

  // The rename changes the text of c's formula, which could pass for something written here. keyOf
  // turns User.Old and User.New both into User.0, so the formula keeps its origin 'brought' and b
  // gets no cell.
  test('of a pasted shape have no leave either when they follow a row that gets another name', async () => {
    store.exec('Paste', (_, page) => {
      page.shapes.c = { ...box(1, 1)('c', page), events: { xfmod: 'SETF(GETREF(b!User.Old), 3)' } };
      page.root.push('c');
    });
    store.exec('Rename', (doc, page) => {
      followCells(doc, page, { t: 'shape', s: page.shapes.b! }, cell => (cell === 'User.Old' ? 'User.New' : undefined));
    });
    store.select(['c']);
    nudge(1, 0);
    await nextTurn();
    expect([shape('c').events, shape('b').user]).toEqual([{ xfmod: 'SETF(GETREF(b!User.New), 3)' }, undefined]);
  });

  // Only the container is selected and moved. The event is found by comparing places before and
  // after the step, not by the selection, so a fires too.
  test('run for what moves along, such as a member of a container', async () => {
    open({ xfmod: 'SETF(GETREF(b!Width), 3)' });
    store.exec('Add', (_, page) => {
      page.shapes.home = { ...box(1, 1, 3, 3)('home', page), cont: { kind: 'container', members: ['a'] } };
      page.shapes.a!.memberOf = 'home';
      page.root.unshift('home');
    });
    store.select(['home']);
    run('moveShapes', { dx: 1 });
    await nextTurn();
    expect(shape('b').w).toBe(3);
  });

  // The shape moves by 1 both times, so only the label of the step decides. GOTOPAGE to a missing
  // page shows its toast at once, even when nobody asked, which makes it a handy sign that the
  // event ran.
  test('run when the shape was moved, not when it was formatted', () => {
    open({ xfmod: 'GOTOPAGE("nowhere")' });
    const commit = (label: string) => {
      store.toast = null;
      store.preview((_, page) => {
        page.shapes.a!.x += 1;
      });
      store.commitPreview(label, ['a']);
      return store.toast !== null;
    };
    expect([commit('Fill'), commit('Move Shapes')]).toEqual([false, true]);
  });

  // The same sign, now with real commands, whose labels have to be ones that the listener knows. A
  // flip leaves the shape where it is and counts because flipX is compared as well.
  test.each([
    ['an arrow key', () => nudge(1, 0), true],
    ['Move Shapes', () => run('moveShapes', { dx: 1 }), true],
    ['Flip Horizontal', () => run('flipH'), true],
    ['Bold', () => run('bold'), false],
  ])('run after %s: %s', async (_name, act, runs) => {
    open({ xfmod: 'GOTOPAGE("nowhere")' });
    store.select(['a']);
    store.toast = null;
    act();
    await nextTurn();
    expect(store.toast !== null).toBe(runs);
  });
});
