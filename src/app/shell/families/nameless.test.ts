/*
 * Checks that removePersonalInfo takes the user's name out of a drawing and that commands run
 * afterwards do not bring it back. The first test plants the name in many places of one document,
 * runs the command and searches the whole document as JSON. The second goes through hyperlink
 * bases, with names in the header and footer. Both set a bridge whose message answers 0, and call
 * what setBridge returned once the commands have run.
 */
import { expect, test } from 'vitest';
import { makeDataField } from '../../core/catalogue/master.ts';
import { store } from '../../core/store/store.ts';
import { box, drawing } from '../../core/testing/drawing.ts';
import { setBridge } from '../../lib/bridge.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { encodePng, pngChunk } from '../../lib/pictures/png.ts';
import { bytesOfText } from '../../lib/zip.ts';
import { run } from '../../ui/commands.ts';
import './comments.ts';
import './review.ts';
import './scenery.ts';

test('a drawing without personal information names nobody, and what comes into it later neither', async () => {
  const restore = setBridge({ message: async () => 0 });
  store.settings = { ...store.settings, userName: 'Ann Secret', initials: 'AS' };
  const runs = [
    { t: 'Ann Secret', f: { type: 'author' } },
    { t: 'by Ann Secret', f: { type: 'formula', arg: 'User.A' } },
    { t: 'Plan' },
  ];
  // Of two data fields with the same key and label, one holds the user's name and the other
  // somebody else's, which has to stay. The text is protected, and has to lose the name all the
  // same.
  const signed = {
    text: { paras: [{ runs }] },
    fx: { 'User.A': 'CREATOR()&USERNAME()' },
    user: { A: 'Ann Secret' },
    prot: { text: true },
    data: ['Ann Secret', 'Goethe'].map(value => ({ ...makeDataField('Author', 'Drawn by'), value })),
  };
  const doc = drawing({
    a: box(2, 2, 1, 1, signed),
    b: box(5, 2, 1, 1, { links: [{ id: 'l', address: '/home/ann/a.pdf' }] }),
  });
  const png = encodePng({ w: 1, h: 1, rgba: new Uint8Array(4) });
  // The signature of a PNG takes 8 bytes and its IHDR chunk 25, so the text chunk goes in at byte
  // 33, right behind the header.
  const noted = [png.subarray(0, 33), pngChunk('tEXt', bytesOfText('Author\0Ann Secret')), png.subarray(33)];
  const data = bytesToDataUrl(Uint8Array.from(noted.flatMap(part => [...part])), 'image/png');
  store.setDoc({
    ...doc,
    props: { ...doc.props, hyperlinkBase: 'C:\\Ann Secret' },
    headerFooter: { hl: 'Drawn by Ann Secret' },
    assets: { p: { mime: 'image/png', data } },
  });
  run('applyBorder', 'drawing');
  // Shows that a border does record the name before the cleaning; otherwise its absence later
  // would prove nothing.
  expect(JSON.stringify(store.doc)).toContain('"by":"Ann Secret"');

  await run('removePersonalInfo');
  expect(store.toast?.text).toMatch(/^1 hyperlink leads/);
  // The settings still hold name and initials here, so a new border and a new comment could bring
  // them back.
  run('applyBorder', 'drawing');
  store.select(['a']);
  run('newComment');
  restore();
  expect(store.doc.assets.p!.data).toBe(bytesToDataUrl(png, 'image/png'));
  expect(JSON.stringify(store.doc)).not.toMatch(/Ann Secret|"AS"/);
  expect(JSON.stringify(store.doc)).toMatch(/"Plan".*"Goethe"/);
});

// The first address has both words of the name, in small letters and joined by an underscore; in
// the second, "annals" merely begins like one of them.
test.each([
  ['https://firm.example/personal/ann_secret/plans', undefined],
  ['https://firm.example/annals', 'https://firm.example/annals'],
])('of the hyperlink base %s stays %s, and nothing of names in the header', async (hyperlinkBase, left) => {
  const restore = setBridge({ message: async () => 0 });
  store.settings = { ...store.settings, userName: 'Ann Secret' };
  const doc = drawing({});
  const headerFooter = { hl: 'ANN SECRET, Firm (Ltd.)', fl: 'Plan by Ann Secret' };
  store.setDoc({ ...doc, props: { hyperlinkBase, company: 'Firm (Ltd.)' }, headerFooter });
  await run('removePersonalInfo');
  restore();
  expect(store.doc.props.hyperlinkBase).toBe(left);
  // Without name and company the header is down to a comma and a space, which counts as empty; the
  // footer keeps its words and loses the space at the end.
  expect(store.doc.headerFooter).toEqual({ hl: '', fl: 'Plan by' });
});
