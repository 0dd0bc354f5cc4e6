/*
 * These tests build real packages with makeDocx, outlineDocx and makePptx, unpack them again and
 * look at the XML inside. Whatever is built first goes through `opened`, which checks the package
 * as a whole and hands back a reader that parses one part by its path. The tests then use that
 * reader to compare texts, styles and sizes with what was put in.
 */
import { expect, test } from 'vitest';
import { parseXml } from '../../lib/xml.ts';
import { readZip, textOfBytes, type ZipFiles } from '../../lib/zip.ts';
import { makeDocx, outlineDocx } from './docx.ts';
import { makePptx } from './pptx.ts';

/**
 * Four bytes are enough here: the picture is copied as it is, and its size is given beside it in
 * inches.
 */
const PNG = new Uint8Array([137, 80, 78, 71]);
const ODD = 'A\u000b <b> & "c"';

/** Opens a package as an Office program does: every part is well formed, has a type, and names only parts that are there. */
function opened(file: Uint8Array): (path: string) => Document {
  const files: ZipFiles = readZip(file);
  const parsed = (path: string) => parseXml(textOfBytes(files[path]!));
  const types = parsed('[Content_Types].xml').documentElement;
  // Part names begin with a slash and paths in the archive don't, so it is cut off to make the two
  // comparable.
  const typed = new Set([...types.querySelectorAll('Override')].map(part => part.getAttribute('PartName')!.slice(1)));
  const byEnding = [...types.querySelectorAll('Default')].map(part => part.getAttribute('Extension'));
  expect(byEnding).toEqual(['rels', 'xml', 'png']);
  for (const path of Object.keys(files)) {
    if (/\.(xml|rels)$/.test(path)) parsed(path);
    // Deleting answers whether the part had a type of its own, and leaves in `typed` just the
    // types whose part is absent. The path is in the pair so that a failure tells which part it
    // was.
    if (path.endsWith('.xml') && path !== '[Content_Types].xml')
      expect([path, typed.delete(path)]).toEqual([path, true]);
    if (!path.endsWith('.rels')) continue;
    // Targets are relative to the part that the relations belong to, not to the relations
    // themselves. So "ppt/slides/_rels/slide1.xml.rels" becomes "ppt/slides/slide1.xml", from
    // where "../media/image1.png" leads to "ppt/media/image1.png". For "_rels/.rels" nothing is
    // left, which is the root.
    const from = `http://a/${path.replace(/_rels\/([^/]*)\.rels$/, '$1')}`;
    for (const relation of parsed(path).querySelectorAll('Relationship'))
      expect(files).toHaveProperty([new URL(relation.getAttribute('Target')!, from).pathname.slice(1)]);
  }
  expect([...typed]).toEqual([]);
  return parsed;
}

const texts = (part: Document, tag: string) =>
  [...part.getElementsByTagName(tag)].map(({ textContent }) => textContent);

test('a Word document holds what it was made of, whatever its texts are', () => {
  const part = opened(
    makeDocx(ODD, [
      { type: 'h', level: 9, text: ODD },
      { type: 'p', runs: [{ text: 'one\ntwo' }, { text: 'b', bold: true }] },
      { type: 'bullet', level: 1, text: 'inner' },
      { type: 'table', rows: [['a', 'b', 'c'], ['1']], header: true },
      { type: 'table', rows: [] },
      { type: 'img', png: PNG, wIn: 13, hIn: 4 },
    ]),
  );
  const doc = part('word/document.xml');
  const clean = 'A <b> & "c"';
  expect(texts(part('docProps/core.xml'), 'dc:title')).toEqual([clean]);
  expect(texts(doc, 'w:t')).toEqual([clean, 'one', 'two', 'b', '◦', 'inner', 'a', 'b', 'c', '1']);
  expect(doc.getElementsByTagName('w:pStyle')[0]!.getAttribute('w:val')).toBe('Heading3');
  // The table without rows must not be written.
  expect(doc.getElementsByTagName('w:tbl')).toHaveLength(1);
  // The second row has one cell and is filled up to the three of the first: 2 × 3 = 6.
  expect(doc.getElementsByTagName('w:tc')).toHaveLength(6);
  // A picture of 13 by 4 inches is halved to 6.5 by 2, which is 5,943,600 by 1,828,800 EMU.
  const extent = doc.getElementsByTagName('wp:extent')[0]!;
  expect([extent.getAttribute('cx'), extent.getAttribute('cy')]).toEqual(['5943600', '1828800']);
});

test('an outline has headings for its upper levels and lists below', () => {
  const items = ['a', 'b', 'c', 'd'].map((text, depth) => ({ text, depth }));
  const doc = opened(outlineDocx('Plan', items))('word/document.xml');
  const styles = [...doc.getElementsByTagName('w:pStyle')].map(style => style.getAttribute('w:val'));
  // Depths 0 and 1 become headings; 2 and 3 become list lines, whose bullets are texts of their
  // own.
  expect(styles).toEqual(['Title', 'Heading1', 'Heading2']);
  expect(texts(doc, 'w:t')).toEqual(['Plan', 'a', 'b', '•', 'c', '◦', 'd']);
});

test('a presentation has a slide for each picture, which keeps its proportions', () => {
  const slides = [
    { title: ODD, png: PNG, wIn: 10, hIn: 2 },
    { title: 'Two', png: PNG, wIn: 1, hIn: 4 },
  ];
  const part = opened(makePptx('Deck', slides));
  expect(part('ppt/presentation.xml').getElementsByTagName('p:sldId')).toHaveLength(2);
  const placed = [1, 2].map(number => {
    const picture = part(`ppt/slides/slide${number}.xml`).getElementsByTagName('p:pic')[0]!;
    const [off, ext] = ['a:off', 'a:ext'].map(tag => picture.getElementsByTagName(tag)[0]!);
    return [off!.getAttribute('x'), off!.getAttribute('y'), ext!.getAttribute('cx'), ext!.getAttribute('cy')].map(
      Number,
    );
  });
  // The first picture is bound by the width: 11,592,000 / 10 gives 1,159,200 EMU for an inch, so
  // it is 2,318,400 high and centred in its area. The second is bound by the height: 5,358,000 / 4
  // = 1,339,500.
  expect(placed).toEqual([
    [300_000, 2_719_800, 11_592_000, 2_318_400],
    [5_426_250, 1_200_000, 1_339_500, 5_358_000],
  ]);
  // Without slides the package must still hold together.
  opened(makePptx('Empty', []));
});
