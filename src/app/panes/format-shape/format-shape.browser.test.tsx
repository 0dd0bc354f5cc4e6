/*
 * Drives the real pane in a browser and checks what ends up in the document, on the undo stack and
 * in the controls. `open` puts up a drawing, a selection and a section, and then the helpers find
 * controls by their visible captions and send them the events a user would cause. Each helper
 * waits for the next drawing before it returns, so a test can read the result directly. The page
 * is mounted once and the store is shared, which is why every test starts with `open`.
 */
import { render } from 'preact';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { initialState } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing, group, line } from '../../core/testing/drawing.ts';
import type { Shape, Style } from '../../core/types/index.ts';
import '../../ui/base.css';
import { MenuHost } from '../../ui/menu.tsx';
import '../../ui/theme.css';
import { PaneArea } from '../pane-area.tsx';
import './format-shape-pane.tsx';
import { drawn } from '../../core/testing/drawn.ts';

/**
 * Looked up anew on each call, as the element exists only while a shape is selected.
 */
const pane = () => document.querySelector<HTMLElement>('.format-pane')!;
/**
 * Reads the shape's own style, with what is being previewed but without inherited values.
 */
const style = (id: string) => store.docPage.shapes[id]!.style;

/** The controls of a row, by its caption; the rows of a second section of the same name come by their number. */
function row(caption: string, number = 0): HTMLElement {
  const rows = [...pane().querySelectorAll<HTMLElement>('.form-row')];
  // A caption that isn't found gives undefined in spite of the assertion, and the test fails where
  // the row is first used.
  return rows.filter(one => one.querySelector('.form-label')!.textContent === caption)[number]!;
}

/**
 * Without events named, this is a finished drag: input, then change. Passing only 'input' leaves
 * the drag going on.
 */
async function slide(control: Element, value: number, ...events: string[]): Promise<void> {
  const slider = control.querySelector<HTMLInputElement>('[type=range]')!;
  // Setting the value from a script fires no event, so the events have to be sent by hand.
  slider.value = String(value);
  for (const type of events.length > 0 ? events : ['input', 'change']) {
    slider.dispatchEvent(new Event(type, { bubbles: true }));
  }
  await drawn();
}

async function choose(control: Element, caption: string): Promise<void> {
  const select = control.querySelector('select')!;
  // A caption that doesn't exist gives -1, which selects nothing.
  select.selectedIndex = [...select.options].findIndex(({ text }) => text === caption);
  select.dispatchEvent(new Event('change', { bubbles: true }));
  await drawn();
}

async function press(caption: string): Promise<void> {
  // The title is compared as well, because the pattern buttons have a picture and no text. Labels
  // count since clicking one works its radio button or checkbox.
  const found = [...pane().querySelectorAll<HTMLElement>('label, button')].find(
    one => one.textContent === caption || one.title === caption,
  );
  found!.click();
  await drawn();
}

async function pick(control: Element, color: string): Promise<void> {
  control.querySelector<HTMLElement>('.color-button')!.click();
  await drawn();
  // The grid is searched for in the whole document, as it isn't drawn inside the row.
  document.querySelector<HTMLElement>(`.color-grid [title="${color}"]`)!.click();
  await drawn();
}

/**
 * The drawing has to be set before the selection, whose ids refer to it. Starting from fresh panes
 * keeps a tab or pane from an earlier test from showing.
 */
async function open(section: string, shapes: Parameters<typeof drawing>[0], ...selected: string[]): Promise<void> {
  store.panes = { ...initialState().panes, shapes: false };
  store.setDoc(drawing(shapes));
  await drawn();
  store.select(selected);
  store.setPane('format', section);
  await drawn();
}

const filled = (color: string, more: Partial<Shape> = {}): Partial<Shape> => ({
  style: { fill: { type: 'solid', color } },
  ...more,
});

// The pane module is imported for its registration alone; `PaneArea` then finds the pane by
// itself.
beforeAll(() => {
  document.body.innerHTML = '<div id="root" style="display:flex;height:700px"></div>';
  render([<PaneArea key="panes" side="right" />, <MenuHost key="menu" />], document.getElementById('root')!);
});

// Nothing that one test stores may reach the next.
beforeEach(() => localStorage.clear());

/**
 * `before` comes last so that cases starting from an unstyled shape can leave it out.
 */
type Case = [name: string, section: string, act: () => Promise<void>, expected: Style, before?: Style];

/**
 * Has no `rotate`, which stands for turning with the shape; the case that switches it off expects
 * the field to appear.
 */
const gradient = {
  kind: 'linear' as const,
  angle: 90,
  stops: [
    { pos: 0, color: '#000000' },
    { pos: 1, color: '#ffffff' },
  ],
};
/**
 * Points straight to the right, so its distance is simply `dx`: 3 before and 5 after the slide.
 */
const shadow = { type: 'inner', color: '#000000', transparency: 0.6, dx: 3, dy: 0, blur: 4 };

// The expected value is the shape's whole style, so a stray field left behind fails the case. With
// soft edges at 0 the field goes, while an empty `effects` stays.
test.each<Case>([
  ['no fill', 'fill', () => press('No fill'), { fill: { type: 'none' } }],
  [
    'a pattern',
    'fill',
    async () => {
      // The grid is drawn only for pattern fills, so the kind has to be chosen first. The red of
      // the solid fill becomes the foreground.
      await press('Pattern fill');
      await press('Pattern 9');
    },
    { fill: { type: 'pattern', pattern: 9, color: '#ff0000', color2: '#ffffff' } },
    { fill: { type: 'solid', color: '#ff0000' } },
  ],
  [
    'the angle of a gradient',
    'fill',
    () => slide(row('Angle'), 45),
    { fill: { type: 'gradient', gradient: { ...gradient, angle: 45 } } },
    { fill: { type: 'gradient', gradient } },
  ],
  [
    'a gradient that stays on the page',
    'fill',
    () => press('Rotate with shape'),
    { fill: { type: 'gradient', gradient: { ...gradient, rotate: false } } },
    { fill: { type: 'gradient', gradient } },
  ],
  [
    'a further stop',
    'fill',
    () => press('Add gradient stop'),
    {
      fill: {
        type: 'gradient',
        gradient: { ...gradient, stops: [gradient.stops[0]!, { pos: 0.5, color: '@var+30' }, gradient.stops[1]!] },
      },
    },
    { fill: { type: 'gradient', gradient } },
  ],
  ['a dashed line', 'line', () => choose(row('Dash type'), 'Long Dash Short Dash'), { line: { pattern: 16 } }],
  ['an arrow', 'line', () => choose(row('End arrow'), 'Filled arrow'), { line: { endArrow: 2 } }],
  ['the width of a line', 'line', () => slide(row('Width'), 2.5), { line: { weight: 2.5 } }],
  [
    'the line of no gradient',
    'line',
    () => press('Solid line'),
    { line: { pattern: 3 } },
    { line: { pattern: 3, gradient } },
  ],
  [
    'the distance of a shadow, which stays inside',
    'effects',
    () => slide(row('Distance'), 5),
    { effects: { shadow: { ...shadow, dx: 5 } } },
    { effects: { shadow } },
  ],
  [
    "a turn of one's own",
    'effects',
    () => slide(row('X rotation'), 10),
    { effects: { rot3d: { preset: 'custom', x: 1, y: 10, z: 3 } } },
    { effects: { rot3d: { preset: 'isoTopUp', x: 1, y: 2, z: 3 } } },
  ],
  ['no soft edges', 'effects', () => slide(row('Size'), 0), { effects: {} }, { effects: { softEdges: 5 } }],
  ['the left margin', 'text', () => slide(row('Left margin'), 9), { block: { marginL: 9 } }],
  [
    'the direction of text',
    'text',
    () => choose(row('Text direction'), 'Vertical'),
    { block: { direction: 'vertical' } },
  ],
])('%s is set, shown and undone', async (_name, section, act, expected, before = {}) => {
  await open(section, { a: box(2, 2, 1, 1, { style: before }) }, 'a');
  // Taken after `open`, so that it is the document just before the edit.
  const old = store.doc;
  await act();
  expect(style('a')).toEqual(expected);
  // A case may make more than one step, as the pattern does with its two clicks.
  while (store.canUndo) store.undo();
  // Compares identity, not content: undoing must bring back the very same document object.
  expect(store.doc).toBe(old);
});

test('shapes of different looks keep what is not changed, in a group too', async () => {
  // The selection mixes three solid fills, an empty one and a line, and three of the shapes are
  // reached only through their group.
  const shapes = {
    a: box(1, 1, 1, 1, filled('#ff0000')),
    b: box(2, 1, 1, 1, filled('#00ff00')),
    c: box(3, 1, 1, 1, { style: { fill: { type: 'none' } } }),
    g: group(2, 2, 4, 1, ['a', 'b', 'c'], { geom: { t: 'none' } }),
    d: box(5, 5, 1, 1, filled('#0000ff')),
    l: line([1, 4], [2, 4]),
  };
  await open('fill', shapes, 'g', 'd', 'l');
  // A mere group shows the look of what it holds.
  expect(pane().querySelector<HTMLElement>('.color-chip')!.style.getPropertyValue('--swatch')).toBe('#ff0000');
  // The slider works in percent and the style in fractions, so 50 is stored as 0.5.
  await slide(row('Transparency'), 50);
  const fills = () => ['a', 'b', 'c', 'd', 'l'].map(id => style(id)?.fill);
  // The shape without a fill gets no transparency, and the line gets no fill at all.
  expect(fills()).toEqual([
    { type: 'solid', color: '#ff0000', transparency: 0.5 },
    { type: 'solid', color: '#00ff00', transparency: 0.5 },
    { type: 'none' },
    { type: 'solid', color: '#0000ff', transparency: 0.5 },
    undefined,
  ]);
  // A colour, unlike transparency, also fills the shape that was empty.
  await pick(row('Color'), '#c00000');
  // Matched loosely because the earlier transparency is still there on three of the four.
  expect(fills().slice(0, 4)).toMatchObject(Array(4).fill({ type: 'solid', color: '#c00000' }));
  await slide(row('Width'), 3);
  expect(['a', 'd', 'l'].map(id => style(id)?.line)).toEqual(Array(3).fill({ weight: 3 }));
});

test('what is dragged shows at once and is one step; back where it was, it is none', async () => {
  await open('line', { a: box(2, 2) }, 'a');
  // Sends no change event, so the drag is still going on after the third value.
  for (const weight of [1, 2, 3]) await slide(row('Width'), weight, 'input');
  // The drawing already has the weight while the undo stack is empty.
  expect([style('a')?.line, store.undoStack.length]).toEqual([{ weight: 3 }, 0]);
  await slide(row('Width'), 3, 'change');
  expect([style('a')?.line, store.undoLabels()]).toEqual([{ weight: 3 }, ['Line']]);

  // A slider brought back to its start fires no change event. Sending pointerup alone after the
  // input plays that case, and the handler must then drop the preview.
  await slide(row('Width'), 5, 'input');
  row('Width')
    .querySelector('[type=range]')!
    .dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  await drawn();
  // The weight is 3 again and the earlier step is still the only one.
  expect([style('a')?.line, store.undoStack.length]).toEqual([{ weight: 3 }, 1]);
});

test('Escape takes back what is being dragged', async () => {
  await open('line', { a: box(2, 2) }, 'a');
  await slide(row('Width'), 5, 'input');
  row('Width')
    .querySelector('[type=range]')!
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  // The pointer still holds the slider after Escape, so further input and the final change must be
  // ignored too.
  await slide(row('Width'), 6);
  // The box had no style to begin with and must not have gained an empty one.
  expect([style('a'), store.previewing, store.undoStack.length]).toEqual([undefined, false, 0]);
});

test('typed numbers keep to their range, and lengths come in the unit of the page', async () => {
  await open('line', { a: box(2, 2) }, 'a');
  // The scale is in metres while the page is in centimetres, which shows that rounding is a length
  // on the page and not in the drawing.
  store.exec('Units', (_, page) => {
    page.units = 'cm';
    page.scale = { page: 1, drawing: 100, unit: 'm' };
  });
  await drawn();
  // Leaving the field enters the text. The returned value is what the field shows afterwards,
  // which after a refusal is the last accepted number.
  const type = async (caption: string, text: string) => {
    const field = row(caption).querySelector<HTMLInputElement>('[type=text]')!;
    field.focus();
    field.value = text;
    field.blur();
    await drawn();
    return field.value;
  };
  const widths = [];
  // 24 is accepted, 500 is beyond the range and the last can't be read, so the field goes back to
  // 24 twice.
  for (const typed of ['24', '500', 'thick']) widths.push(await type('Width', typed));
  expect(widths).toEqual(['24', '24', '24']);
  expect(store.toast?.text).toBe(`"thick" can't be read as a number.`);
  expect(await type('Rounding', '1.27')).toBe('1.27 cm');
  // Lengths are stored in inches: 1.27 cm / 2.54 = 0.5.
  expect(style('a')?.line).toEqual({ weight: 24, rounding: 0.5 });
});

test('what a protected shape refuses does not show in the pane either', async () => {
  await open('line', { a: box(2, 2, 1, 1, { prot: { format: true } }) }, 'a');
  // The browser changes a radio button, a list or a slider by itself before the store has its say,
  // so the pane has to put each of them back after the refusal.
  await press('No fill');
  await choose(row('Dash type'), 'Dash');
  await slide(row('Width'), 5);
  // `:checked` reads the live state of the buttons, which is what the user sees.
  const checked = [...pane().querySelectorAll<HTMLInputElement>(':checked[type=radio]')];
  const dash = row('Dash type').querySelector('select')!;
  const width = row('Width').querySelector<HTMLInputElement>('[type=range]')!;
  expect(checked.map(({ labels }) => labels![0]!.textContent)).toEqual(['Solid fill', 'Solid line']);
  // 0.75 is the width shown for a box without a line style of its own.
  expect([dash.selectedOptions[0]!.text, width.value, style('a')]).toEqual(['Solid', '0.75', undefined]);
});
