/*
 * Tries the insert dialogs in a real browser: symbols, fields, pictures, icons and links. Most
 * tests show a small drawing, open a dialog by its command, work it as a user would, and then look
 * at the store for the shapes and the undo steps that came of it. Importing the index registers
 * the dialogs and the insertIcons command. The network is replaced by a bridge with canned
 * answers. That bridge and the local storage outlast a test, so both are put back after each one.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { setBridge } from '../../lib/bridge.ts';
import '../../shell/families/index.ts';
import { run } from '../../ui/commands.ts';
import { viewCenter } from '../../ui/view-area.ts';
import { button, dialog, field, list, open, press, select, showDrawing, type } from '../testing/dialogs.tsx';
import { ICON_CATEGORIES, iconCategory, iconLabel } from './icon-categories.ts';
import './index.ts';
import { searchPictures } from './online-pictures.ts';
import { charOfCode, noteSymbol, recentSymbols, symbolKey } from './symbols.ts';

/**
 * Does nothing until `network` puts a bridge in place; then it takes that bridge away again.
 */
let restore = () => {};
afterEach(() => {
  restore();
  localStorage.clear();
});

/**
 * Exact, for many names contain others: "Cat" would also match longer labels.
 */
const option = (name: string) => dialog().getByRole('option', { name, exact: true });

// Symbols

test.each([
  ['2192', '→'],
  [' u+1F600', '😀'],
  ['1f', undefined],
  ['9f', undefined],
  ['D800', undefined],
  ['DFFF', undefined],
  ['110000', undefined],
  ['cat', undefined],
  ['', undefined],
])('the character %j', (code, char) => expect(charOfCode(code)).toBe(char));

test('twenty symbols are remembered, the same one in two fonts twice', () => {
  // "A" to "U" are 21 symbols, one too many, so "A" drops out.
  for (let i = 0; i < 21; i++) noteSymbol(symbolKey(String.fromCharCode(65 + i), ''));
  // Another font makes another symbol. It is new, so plain "B", by now the oldest, drops out.
  noteSymbol(symbolKey('B', 'Symbol'));
  // "C" is remembered already, so it moves to the front and the count stays at twenty.
  noteSymbol(symbolKey('C', ''));
  expect(recentSymbols()).toHaveLength(20);
  expect(recentSymbols().slice(0, 3)).toEqual(['C\0', 'B\0Symbol', 'U\0']);
  // What is stored may be damaged: the 3 is no text and is left out, while the rest is kept.
  localStorage.setItem('orvandel.recentSymbols', '["A\\u0000",3]');
  expect(recentSymbols()).toEqual(['A\0']);
});

test('a symbol is typed by its code, chosen with keys, and found again in its font', async () => {
  showDrawing(drawing({}));
  await open('insertSymbol');
  // D800 is half of a surrogate pair and no character by itself, so there is nothing to insert.
  await type('Character code (hex)', 'D800');
  await expect.element(button('Insert')).toBeDisabled();
  await type('Character code (hex)', '2192');
  await expect.element(dialog().getByRole('status')).toHaveTextContent('Arrow · U+2192');
  await select('Font', 'Symbol');
  await press('Insert');
  expect([plainTextOf(store.primary), store.primary!.style?.char?.font]).toEqual(['→', 'Symbol']);
  // With nothing selected the next symbol gets a shape of its own; below, its text is "™" alone
  // and not "→™".
  store.select([]);
  await open('insertSymbol');
  await option('Character 00A9').click();
  // The click only selects ©. The arrow keys go two places on, and Enter inserts and closes.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{Enter}');
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(plainTextOf(store.primary)).toBe('™');
  store.select([]);
  await open('insertSymbol');
  // The last one is the oldest, the arrow from the first round, and it brings its font along.
  await dialog().getByRole('listbox', { name: 'Recently used symbols' }).getByRole('option').last().dblClick();
  expect(store.primary!.style?.char?.font).toBe('Symbol');
});

// Fields

test('fields of the selected shape are offered, with their sample', async () => {
  const data = [{ key: 'cost', label: 'Cost', type: 'string' as const, value: '7' }];
  // A user cell whose name begins with "msv" is not offered; the plain one beside it is.
  showDrawing(drawing({ a: box(2, 2, 3, 1, { data, user: { msvHidden: '1', Rate: '2' } }) }), ['a']);
  await open('insertField');
  await option('User-defined Cells').click();
  await expect.element(option('Rate')).toBeVisible();
  await expect.element(option('msvHidden')).not.toBeInTheDocument();
  await option('Shape Data').click();
  await expect.element(dialog().getByRole('status')).toHaveTextContent('Sample: 7');
  await press('OK');
  // The run holds both the text that is shown now and the field that it comes from.
  expect(store.primary!.text!.paras[0]!.runs).toEqual([{ t: '7', f: { type: 'prop', arg: 'cost' } }]);
  await open('insertField');
  await option('Custom Formula').first().click();
  await type('Custom formula', '=Width*2');
  await select('Data format', 'Custom...');
  await expect.element(field('Format picture')).toHaveValue('0.0');
  await press('OK');
  // The second field joins the text behind the first instead of replacing it. The formula is kept
  // without its equals sign.
  expect(store.primary!.text!.paras[0]!.runs.at(-1)!.f).toEqual({ type: 'formula', arg: 'Width*2', fmt: '0.0' });
  // Without a shape there is no Shape Data to offer, and the sample falls back to one inch, which
  // a page in centimetres shows as 2.54 cm.
  store.select([]);
  store.exec('Units', (_, page) => {
    page.units = 'cm';
  });
  await open('insertField');
  await option('Geometry').click();
  await expect.element(dialog().getByRole('status')).toHaveTextContent('Sample: 2.54 cm');
  await expect.element(option('Shape Data')).not.toBeInTheDocument();
});

// Pictures and icons

const DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Puts a bridge in place of the host and returns the list of addresses asked for, which grows as
 * requests come. An Error among the answers is thrown, as a failed request would be. Requests for
 * bytes get the same tiny picture without asking `answers`, so downloads succeed even where
 * searches fail.
 */
function network(answers: (address: string) => unknown): string[] {
  const asked: string[] = [];
  restore = setBridge({
    netGet: (async (address: string, form: string) => {
      asked.push(address);
      if (form === 'bytes') return { mime: 'image/png', data: Uint8Array.from(atob(DOT), c => c.charCodeAt(0)) };
      const answer = answers(address);
      if (answer instanceof Error) throw answer;
      return answer;
    }) as never,
  });
  return asked;
}

/**
 * An answer in the form of Wikimedia Commons, where the pages are an object with their ids as
 * keys.
 */
const commonsPage = (info: object) => ({ query: { pages: { 1: { title: 'File:Big cat.jpg', imageinfo: [info] } } } });

test('the second service answers for the first; what it says is plain text', async () => {
  const info = {
    thumburl: 'https://pictures/thumb/240px-cat.jpg',
    descriptionurl: 'https://pictures/about',
    extmetadata: { Artist: { value: '<a href="x">Ann</a> &amp; <b>Bo</b>' }, LicenseShortName: { value: 'CC0' } },
  };
  // Openverse fails, so Commons is asked. From its answer the title loses "File:" and ".jpg", the
  // thumbnail's 240px becomes 1024px for the picture itself, and the artist's markup is reduced to
  // its words.
  const asked = network(address => (address.includes('openverse') ? new Error('gone') : commonsPage(info)));
  expect(await searchPictures('big cat')).toEqual([
    {
      title: 'Big cat',
      thumb: info.thumburl,
      url: 'https://pictures/thumb/1024px-cat.jpg',
      creator: 'Ann & Bo',
      license: 'CC0',
      source: info.descriptionurl,
    },
  ]);
  // The first address was that of Openverse. Spaces and the colon have to be encoded to stay
  // inside the one parameter.
  expect(asked[1]).toContain('gsrsearch=big%20cat%20filetype%3Abitmap&');
  // When both fail, the caller gets the error of the second and can tell it from an empty result.
  network(() => new Error('offline'));
  await expect(searchPictures('cat')).rejects.toThrow('offline');
});

test('a picture comes with its credits; previews come through the host', async () => {
  const result = {
    title: '<i>Cat</i>',
    thumbnail: 'https://t/1',
    url: 'https://p/1.png',
    creator: 'Ann',
    license: 'by',
  };
  // The second result has no thumbnail and is left out, so it is never downloaded either.
  const asked = network(() => ({ results: [{ ...result, license_version: '4.0' }, { url: 'https://p/2' }] }));
  showDrawing(drawing({}));
  await open('onlinePictures');
  await userEvent.keyboard('cat{Enter}');
  // Angle brackets in a title from Openverse are shown as they are and don't become an element.
  await option('<i>Cat</i> — Ann').click();
  // A blob address shows that the page doesn't load the thumbnail from the web itself.
  await expect.poll(() => document.querySelector('.thumbnail img')?.getAttribute('src')).toMatch(/^blob:/);
  await press('Insert');
  // "by" and "4.0" are put together as "CC BY 4.0". The result names no page of its own, so the
  // picture's address stands as the source.
  await expect
    .poll(() => store.primary?.alt)
    .toEqual({
      title: '<i>Cat</i>',
      desc: '<i>Cat</i> by Ann, CC BY 4.0. Source: https://p/1.png',
    });
  expect(asked.slice(1)).toEqual(['https://t/1', 'https://p/1.png']);
});

test('a picture that comes after Cancel stays away', async () => {
  const result = { title: 'Cat', thumbnail: 'https://t/1', url: 'https://p/1.png' };
  const asked = network(() => ({ results: [result] }));
  showDrawing(drawing({}));
  await open('onlinePictures');
  await userEvent.keyboard('cat{Enter}');
  await option('Cat').click();
  // Both clicks are sent in one go, with no waiting between them, so the download can't finish
  // before Cancel.
  button('Insert')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  button('Cancel')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // The picture has to be really asked for, or the test would pass without a download to ignore.
  await expect.poll(() => asked).toContain('https://p/1.png');
  // Time for a late picture to turn up, since its absence can't be waited for.
  await new Promise(done => setTimeout(done, 200));
  expect(store.undoLabels()).toEqual([]);
});

test.each([
  ['ArrowBigDown', 'Arrow Big Down', 'Arrows'],
  ['Grid2x2X', 'Grid2x2 X', 'Other'],
  ['AArrowDown', 'A Arrow Down', 'Arrows'],
  ['HeartHandshake', 'Heart Handshake', 'People'],
])('the icon %s', (name, label, category) => {
  // A capital begins a new word, even after a single letter, while digits stay with the word
  // before them: "Grid2x2 X".
  expect([iconLabel(name), iconCategory(name)]).toEqual([label, category]);
  expect(ICON_CATEGORIES).toHaveLength(17);
});

test('icons are found by their names and stand in a row in the middle of the view', async () => {
  showDrawing(drawing({}));
  await open('insertIcons');
  // Waits until the icons have loaded; the count has four digits and begins with 1.
  await expect.element(dialog().getByRole('status')).toHaveTextContent(/^1\d{3} icons$/);
  await userEvent.keyboard('arrow big d');
  await option('Arrow Big Down').click();
  // "home" is no part of "House" and not among the meanings either; another name of the same icon
  // finds it.
  await type('Search icons', 'home');
  await expect.element(option('House')).toBeVisible();
  await type('Search icons', 'rocket');
  await option('Rocket').click();
  // Both are still selected, though the search has changed twice since the first.
  await press('Insert (2)');
  await expect.poll(() => store.selShapes.map(({ name }) => name)).toEqual(['Arrow Big Down', 'Rocket']);
  const { x, y } = viewCenter();
  // The icons stand one inch apart around the middle: with two of them, (0 - 0.5) * 1 = -0.5 and
  // (1 - 0.5) * 1 = 0.5.
  expect(store.selShapes.map(shape => [shape.x - x, shape.y - y])).toEqual([
    [-0.5, 0],
    [0.5, 0],
  ]);
  // An unknown name is passed over and takes no place in the row.
  await run('insertIcons', ['Rocket', 'NoSuchIcon']);
  expect(store.selShapes).toHaveLength(1);
  // A bare text is no list of names, so nothing is inserted and no third step appears below.
  await run('insertIcons', 'Rocket');
  expect(store.undoLabels()).toEqual(['Insert Icons', 'Insert Icons']);
});

// Links

test('links without a target are asked for, one is the default, and other shapes keep theirs until something changes', async () => {
  const links = [{ id: 'x', address: 'https://b' }];
  showDrawing(drawing({ a: box(2, 2), b: box(4, 2, 1, 1, { links }) }), ['a', 'b']);
  await open('hyperlink');
  await press('OK');
  // The very same array: OK without a change writes nothing, though the two shapes differ in their
  // links.
  expect(store.docPage.shapes.b!.links).toBe(links);
  await open('hyperlink');
  await type('Address', 'https://a');
  await press('New');
  await type('Description', 'Nowhere');
  await press('OK');
  // The dialog stays open after the refusal, so the link can be deleted and another made.
  expect(store.toast?.text).toBe('Enter an address for "Nowhere", or choose a page.');
  await press('Delete');
  await press('New');
  await select('Sub-address (page)', 'Page-1');
  await dialog()
    .getByRole('checkbox', { name: /^Default/ })
    .click();
  await expect.element(option('https://a')).toBeVisible();
  await press('OK');
  const expected = [
    { id: expect.any(String), address: 'https://a' },
    { id: expect.any(String), sub: 'Page-1', isDefault: true },
  ];
  // Once something has changed, all selected shapes get the same list, and the link that "b" had
  // is gone.
  expect(['a', 'b'].map(id => store.docPage.shapes[id]!.links)).toEqual([expected, expected]);
  // As the box that was ticked says.
  expect(store.docPage.shapes.b!.beh).toEqual({ dblClick: 'hyperlink' });
  await open('hyperlink');
  await press('Delete');
  // With the first link deleted, the one to the page is shown.
  await expect.element(list('Sub-address (page)')).toHaveValue('1');
  await press('Delete');
  await expect.element(button('Delete')).toBeDisabled();
  await press('OK');
  // Without links both properties go away entirely; no empty list and no double-click to a missing
  // link stay behind.
  expect(store.primary).not.toHaveProperty('links');
  expect(store.primary).not.toHaveProperty('beh');
  // One step for the new links and one for their removal. Neither the unchanged OK nor the refused
  // one left a step.
  expect(store.undoLabels()).toEqual(['Hyperlinks', 'Hyperlinks']);
});

// The link is the default, yet the double-click stays "properties": editing only the address
// doesn't claim it.
test('a link that is edited leaves another double-click that was chosen for its shape', async () => {
  const links = [{ id: 'x', address: 'https://a', isDefault: true }];
  showDrawing(drawing({ a: box(2, 2, 1, 1, { links, beh: { dblClick: 'properties' } }) }), ['a']);
  await open('hyperlink');
  await type('Address', 'https://b');
  await press('OK');
  expect(store.primary).toMatchObject({ links: [{ address: 'https://b' }], beh: { dblClick: 'properties' } });
});
