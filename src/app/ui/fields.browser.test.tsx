/*
 * Renders the field controls into a real browser page, works them with keys and pointer, and
 * checks what they show and what they give. Callbacks that pass their value to `give` collect it
 * in `given`, so its content shows both the values and how often they came. Each test starts from
 * an empty page, a fresh document and an empty `given`. `input()` looks up the first input at
 * every call, so the field under test has to be the first on the page.
 */
import { render } from 'preact';
import { useState } from 'preact/hooks';
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { store } from '../core/store/store.ts';
import { useStoreValue } from '../core/store/use-store.ts';
import { box, drawing } from '../core/testing/drawing.ts';
import { drawn } from '../core/testing/drawn.ts';
import { NumberField } from './fields.tsx';
import { FontSizeBox } from './font-box.tsx';
import { parseFontSize } from './font-size.ts';
import { FormRow, Select, TabStrip } from './form-controls.tsx';
import { Gallery, type GalleryItem, galleryColumns } from './gallery.tsx';
import { LengthInput } from './length-input.tsx';
import { ListBox } from './list-box.tsx';
import { MenuHost } from './menu.tsx';

const given: unknown[] = [];
const give = (value: unknown) => void given.push(value);
const input = () => document.querySelector('input')!;
const type = async (text: string) => {
  // Without this the text would be added to the old one. Clearing is an edit too: a number field
  // sees an empty text first and gives nothing for it.
  await userEvent.clear(input());
  await userEvent.type(input(), text);
};

beforeEach(() => {
  // Unmounts what the last test rendered, with its state, before the document changes under it.
  render(null, document.body);
  store.setDoc(drawing({ a: box(2, 2) }));
  // Emptied in place, because `give` pushes into this same array.
  given.length = 0;
});

test('a number stays as it is typed, and gives only numbers', async () => {
  function Field() {
    const [value, setValue] = useState(1.23456);
    return <NumberField value={value} onChange={setValue} max={100} />;
  }
  render(<Field />, document.body);
  // A value is shown with up to four decimals until something is typed.
  expect(input().value).toBe('1.2346');
  await type('1.05');
  expect(input().value).toBe('1.05');
  await userEvent.clear(input());
  expect(input().value).toBe('');
  input().blur();
  await drawn();
  // The empty text gave no number, so the value is still 1.05. Outside of a dialog the field shows
  // it again when left.
  expect(input().value).toBe('1.05');
});

test('a number is read as it is written in other languages, and arrow keys count within the limits', async () => {
  function Field() {
    const [value, setValue] = useState(9);
    return (
      <NumberField
        value={value}
        step={0.5}
        max={13}
        onChange={to => {
          give(to);
          setValue(to);
        }}
      />
    );
  }
  render(<Field />, document.body);
  await type('12,5');
  expect(given.at(-1)).toBe(12.5);
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}');
  // From 12.5 the first step reaches 13; the other two would pass `max` and are held there.
  expect([given.at(-1), input().value]).toEqual([13, '13']);
  await userEvent.keyboard('{ArrowDown}');
  expect(given.at(-1)).toBe(12.5);
});

test('a fraction can be typed where nothing may be 0; what is not taken goes when the field is left', async () => {
  function Field() {
    const [value, setValue] = useState(1);
    // The owner refuses 0 here, not the field's limits. The field must keep "0" on the way to
    // "0.05" although its value hasn't followed.
    return <NumberField value={value} onChange={to => to > 0 && setValue(to)} />;
  }
  render(<Field />, document.body);
  await type('0.05');
  expect(input().value).toBe('0.05');
  await type('0');
  expect(input().value).toBe('0');
  input().blur();
  await drawn();
  expect(input().value).toBe('0.05');
});

test('a list gives the value of its own kind, and a caption names its control', async () => {
  const options = [
    [1, 'One'],
    [2, 'Two'],
  ] as const;
  render(
    <FormRow label="Count">
      <Select value={1} options={options} onChange={give} />
    </FormRow>,
    document.body,
  );
  const select = document.querySelector('select')!;
  await userEvent.selectOptions(select, 'Two');
  // The number 2 is expected, not the text "2".
  expect(given).toEqual([2]);
  expect(document.getElementById(select.getAttribute('aria-labelledby')!)!.textContent).toBe('Count');
});

test('lists and tabs answer the keyboard', async () => {
  function Both() {
    const [row, setRow] = useState('a');
    const [tab, setTab] = useState('x');
    return (
      <>
        <ListBox
          value={row}
          onChange={setRow}
          onPick={give}
          onCheck={id => give(`${id} checked`)}
          options={['a', 'b', 'c'].map((id, at) => [id, ['Anna', 'Ben', 'Bert'][at]!])}
        />
        <TabStrip value={tab} onChange={setTab} tabs={['x', 'y'].map(id => [id, id])} />
      </>
    );
  }
  render(<Both />, document.body);
  document.querySelector<HTMLElement>('[role="listbox"]')!.focus();
  // "bb" goes on from Ben to Bert, so Enter gives "c"; Home leads back to Anna. "be" is then read
  // as the beginning of Ben, and the space checks that row. In the tabs, the left arrow wraps from
  // the first to the last.
  await userEvent.keyboard('bb{Enter}{Home}{Enter}be{Enter} {Tab}{ArrowLeft}');
  expect(given).toEqual(['c', 'a', 'b', 'b checked']);
  expect(document.activeElement?.textContent).toBe('y');
});

// 5 mm are 5 / 25.4 × 72 = 14.17 points, expected as 14.2; half an inch is 36. Null means that the
// text isn't taken, be it for its size or its unit.
test.each([
  ['10,5', 10.5],
  ['5 mm', 14.2],
  ['12pt.', 12],
  ['0.5"', 36],
  ['0', null],
  ['2000', null],
  ['12 px', null],
])('the font size %s is %s points', (text, points) => {
  expect(parseFontSize(text)).toBe(points);
});

test('a font size is taken with Enter; Escape takes it back', async () => {
  render(<FontSizeBox value={12} onPick={give} sizes={[10]} />, document.body);
  expect(input().value).toBe('12 pt');
  await type('18');
  await userEvent.keyboard('{Escape}');
  expect(input().value).toBe('12 pt');
  await type('18{Enter}');
  // Only the second 18 arrives: the one taken back with Escape was not entered.
  expect([given, document.activeElement]).toEqual([[18], document.body]);
});

test('in the list of font sizes the keys begin at the present one; a choice leaves the box, as Enter does', async () => {
  render(
    <>
      <FontSizeBox value={12} onPick={give} sizes={[10, 12, 14]} />
      <MenuHost />
    </>,
    document.body,
  );
  input().focus();
  await userEvent.keyboard('{ArrowDown}');
  // The menu has to be on the page before the next keys are sent, or they would not reach its
  // entries.
  await expect.poll(() => document.querySelector('.menu')).not.toBeNull();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect([given, document.activeElement]).toEqual([[14], document.body]);
});

test('a length is read in any unit; what is none goes back outside of dialogs, and the reason is told', async () => {
  render(<LengthInput value={1} onChange={give} />, document.body);
  const shown = input().value;
  await type('nonsense{Enter}');
  expect([given, input().value, store.toast?.text]).toEqual([[], shown, `"nonsense" can't be read as a length.`]);
  input().focus();
  input().blur();
  // Leaving the box without typing enters nothing, not even the value it shows.
  expect(given).toEqual([]);
  await type('2 ft{Enter}');
  // Lengths are given in inches: 2 ft are 24.
  expect(given).toEqual([24]);
});

test('a field that another window changes while the focus rests in it enters no old value', async () => {
  const width = () => store.docPage.shapes.a!.w;
  const change = (to: number) =>
    store.exec('Width', (_, page) => {
      page.shapes.a!.w = to;
    });
  const Width = () => <LengthInput value={useStoreValue(width)} onChange={change} />;
  render(<Width />, document.body);
  input().focus();
  // The change comes from outside while the box has the focus. Nothing was typed, so the box has
  // to follow it.
  change(3);
  await drawn();
  expect(input().value).toBe('3 in.');
  // With nothing typed, undo is meant for the drawing and takes the width from 3 back to 1.
  await userEvent.keyboard('{Control>}z{/Control}');
  await drawn();
  input().blur();
  // Leaving must not enter the "3 in." that was shown before the undo.
  expect([width(), input().value]).toEqual([1, '1 in.']);
});

test('a gallery shows what a choice would do, and takes it back', async () => {
  const item = (id: string): GalleryItem => ({
    id,
    label: id,
    group: id < 'e' ? 'Theme' : 'Others',
    render: () => id,
    apply: () => give(id),
    preview: () => store.set('liveDoc', { ...store.doc }),
  });
  render(
    <>
      <Gallery label="Letters" items={[...'abcdefgh'].map(item)} itemW={40} itemH={40} inlineCols={3} testid="g" />
      <MenuHost />
    </>,
    document.body,
  );
  const shown = () =>
    [...document.querySelectorAll('.gallery-row .gallery-item')].map(found => found.textContent).join('');
  const button = (title: string) => document.querySelector<HTMLButtonElement>(`[title="${title}"]`)!;
  button('Next row').click();
  await drawn();
  button('Next row').click();
  await drawn();
  // Eight items in rows of three make "abc", "def" and "gh", so two steps reach the last row and
  // the button is disabled.
  expect([shown(), button('Next row').disabled]).toEqual(['gh', true]);

  button('All Letters').click();
  await drawn();
  expect([...document.querySelectorAll('.menu-header')].map(header => header.textContent)).toEqual(['Theme', 'Others']);
  const last = document.querySelector('.gallery-popup [title="h"]')!;
  await userEvent.hover(last);
  expect(store.liveDoc).not.toBeNull();
  await userEvent.click(last);
  // The click applies the item once, drops the preview that hovering had set, and closes the menu.
  expect([given, store.liveDoc, store.menu]).toEqual([['h'], null, null]);
});

// The cut is taken off the columns, 8 - 2 = 6, but 4 - 3 still shows 3; a crowded gallery of 6
// shows 3 without any cut.
test.each([
  [6, true, 0, 3],
  [4, false, 3, 3],
  [8, false, 2, 6],
])('a gallery of %i columns, crowded %s, cut by %i shows %i', (columns, compact, cut, shown) => {
  expect(galleryColumns(columns, { compact, cut })).toBe(shown);
});
