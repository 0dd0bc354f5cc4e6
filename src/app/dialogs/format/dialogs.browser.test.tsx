/*
 * Drives the formatting dialogs in a browser as a user would: `open` puts one up through the
 * store, `press` clicks by caption and `type` fills in a field, after which the store or the
 * callbacks are checked. Each helper waits for drawn(), so that the next step meets the updated
 * dialog. One DialogHost and one store serve the whole run, so a test that depends on a drawing
 * sets it first. The colour conversions are tested directly, without a dialog.
 */
import { render } from 'preact';
import { beforeAll, expect, test } from 'vitest';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import type { StyleSheet } from '../../core/types/index.ts';
import '../../ui/base.css';
import { DialogHost } from '../../ui/dialog-host.tsx';
import '../../ui/theme.css';
import { fromHsl, readHex, toHsl, toRgb } from './hsl.ts';
import './index.ts';
import { drawn } from '../../core/testing/drawn.ts';

const dialog = () => document.querySelector<HTMLElement>('.dialog');

async function open(id: string, props = {}): Promise<void> {
  store.openDialog(id, props);
  await drawn();
}

async function press(caption: string): Promise<void> {
  // The caption must match the whole text or the title, and the first match in document order is
  // clicked. A caption that isn't there makes the test fail at the click.
  const found = [...dialog()!.querySelectorAll<HTMLElement>('button, label, [role=option]')].find(
    one => one.textContent === caption || one.title === caption,
  );
  found!.click();
  await drawn();
}

/**
 * Sends the input event and then leaves the field, so that fields which take their value on either
 * of these are covered.
 */
async function type(field: HTMLInputElement, text: string): Promise<void> {
  field.focus();
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.blur();
  await drawn();
}

const fields = () => [...dialog()!.querySelectorAll<HTMLInputElement>('.form-row input')];

beforeAll(() => {
  document.body.innerHTML = '<div id="root"></div>';
  render(<DialogHost />, document.getElementById('root')!);
});

test('snapping is a setting of the window, not of the drawing', async () => {
  store.setDoc(drawing({ a: box(2, 2) }));
  await open('snapGlue');
  await press('Shape intersections');
  await press('Cancel');
  // Cancel must leave the setting as it was, even though the box was checked in the dialog.
  expect(store.view.snapTo.intersections).toBe(false);
  await open('snapGlue');
  await press('Shape intersections');
  await press('OK');
  expect([store.view.snapTo.intersections, store.dirty, store.canUndo]).toEqual([true, false, false]);
});

test('what is based on a deleted style takes over its base, and shapes forget the style', async () => {
  const sheet = (id: string, basedOn?: string): StyleSheet => ({
    id,
    name: id,
    includes: { fill: true },
    style: {},
    ...(basedOn && { basedOn }),
  });
  const doc = drawing({ a: box(2, 2, 1, 1, { styleRefs: { fill: 'B', line: 'D', text: 'A' } }) });
  doc.styles = [sheet('A'), sheet('B', 'A'), sheet('C', 'B'), sheet('D')];
  store.setDoc(doc);
  await open('defineStyles');
  // After each deletion the first style left is chosen. That is A both times, so the name field
  // blanked below belongs to A, which gets its old name back on OK.
  for (const name of ['B', 'D']) {
    await press(name);
    await press('Delete');
  }
  // A style can't do without a name.
  await type(fields()[0]!, '');
  await press('OK');
  // C was based on B and now is based on A, which B was based on. The shape loses its fill and
  // line references and keeps the one for text.
  expect(store.doc.styles).toEqual([sheet('A'), sheet('C', 'A')]);
  expect(store.docPage.shapes.a!.styleRefs).toEqual({ text: 'A' });
  expect(store.undoLabels()).toEqual(['Define Styles']);
});

test('a guide is placed in the units and the scale of the page, and takes its shapes along', async () => {
  const guides = [
    { id: 'g', vertical: false, pos: 3 },
    { id: 'p', vertical: true, point: true, pos: 1, py: 1 },
  ];
  const scale = { page: 1, drawing: 100, unit: 'cm' };
  store.setDoc(
    drawing({ a: box(2, 3, 1, 1, { gg: { y: { g: 'g', at: 0.5 } } }) }, { guides, units: 'cm', scale, h: 8 }),
  );
  await open('guide', { id: 'g' });
  // Positions are counted from the bottom of the page: the guide lies 8 - 3 = 5 inches up, and at
  // 100 cm to the inch that reads 500 cm.
  expect(fields()[0]!.value).toBe('500 cm');
  await type(fields()[0]!, '600');
  await press('OK');
  // 600 cm is 6 inches up, so the guide goes to 8 - 6 = 2. The shape glued to it moves by the same
  // inch, from 3 to 2.
  expect([store.docPage.guides[0], store.docPage.shapes.a!.y]).toEqual([{ ...guides[0], pos: 2 }, 2]);

  await open('guide', { id: 'g' });
  await type(fields()[1]!, '-90');
  await press('OK');
  // The angle is brought into the range of a full turn, -90 becoming 270, and the guide turns
  // about the middle of the page's width.
  expect(store.docPage.guides[0]).toMatchObject({ angle: 270, pin: store.docPage.w / 2 });
  await open('guide', { id: 'gone' });
  expect(dialog()!.textContent).toContain('no longer on the page');
  store.closeDialog();
});

test('any colour is typed, shown while it is chosen, and taken back by Cancel', async () => {
  const picked: string[] = [];
  const tried: (string | null)[] = [];
  const props = { onPick: (color: string) => picked.push(color), onTry: (color: string | null) => tried.push(color) };
  await open('moreColors', props);
  await press('Custom');
  const hex = () => fields().at(-1)!;
  await type(hex(), '12345');
  // Five digits are no colour, so OK picks nothing and the dialog stays open for the next attempt.
  await press('OK');
  expect(picked).toEqual([]);
  await type(hex(), ' 4472C4 ');
  await press('OK');
  expect([picked, tried, dialog()]).toEqual([['#4472c4'], ['#4472c4'], null]);
  await open('moreColors', props);
  await press('#000000');
  await press('Cancel');
  // The last call with null tells the caller to drop the colour that was being shown. The slice
  // skips the colour tried in the first round.
  expect([picked.length, tried.slice(1)]).toEqual([1, ['#000000', null]]);
});

test('hue, saturation and lightness', () => {
  expect([toHsl('#ff0000'), fromHsl([0, 0, 128]), readHex('#12345g')]).toEqual([[0, 255, 128], '#808080', undefined]);
  for (const color of ['#4472c4', '#c00000', '#92d050', '#7030a0']) {
    const there = toRgb(fromHsl(toHsl(color)));
    // Hue, saturation and lightness are rounded to whole numbers, so a channel may come back
    // slightly off.
    for (const [i, channel] of toRgb(color).entries()) expect(Math.abs(there[i]! - channel)).toBeLessThan(4);
  }
});
