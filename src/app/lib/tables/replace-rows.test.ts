/*
 * Checks that rows can be replaced inside an existing workbook while the rest of the package stays
 * as it was. A small package is built by hand, or by writeXlsx, then read, passed with its old
 * sheet to replaceRows, and read again. Where reading back can't show a difference, such as in
 * formulas, styles or day numbers, the tests unzip the result and match the raw XML.
 */
import { expect, test } from 'vitest';
import { readZip, textOfBytes, writeZip } from '../zip.ts';
import { readTableFile } from './read-table-file.ts';
import { readXlsx } from './read-xlsx.ts';
import { replaceRows } from './replace-rows.ts';
import { writeXlsx } from './write-xlsx.ts';

const NS = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
const REL = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/**
 * Only the second sheet gets the prefix. Its rows stand at 2, 3 and 5, so a place in the table
 * differs from a row number, and the gap at 4 makes a later row move.
 */
const book = (prefix = '') => {
  const p = prefix && `${prefix}:`;
  const row = (n: number, ...cells: string[]) =>
    `<${p}row r="${n}" ht="20">${cells.map((c, i) => c && `<${p}c r="${'ABC'[i]}${n}" ${c}</${p}c>`).join('')}</${p}row>`;
  // Each piece begins inside the opening tag of its cell, because the row writes the reference
  // before it and the end tag after it.
  const text = (t: string) => `t="inlineStr" s="3"><${p}is><${p}t>${t}</${p}t></${p}is>`;
  const sum = `s="7"><${p}f>A1+1</${p}f><${p}v>5</${p}v>`;
  return writeZip({
    '[Content_Types].xml': '<Types><Override PartName="/xl/calcChain.xml" ContentType="x"/></Types>',
    'xl/workbook.xml': `<workbook ${NS} xmlns:r="${REL}"><sheets><sheet name="Notes" sheetId="1" r:id="a"/><sheet name="Steps" sheetId="2" r:id="b"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels':
      '<Relationships><Relationship Id="a" Target="worksheets/n.xml"/><Relationship Id="b" Target="worksheets/s.xml"/><Relationship Id="c" Type="t/calcChain" Target="calcChain.xml"/></Relationships>',
    'xl/calcChain.xml': '<calcChain/>',
    'xl/worksheets/n.xml': `<worksheet ${NS}><sheetData>${row(1, text('keep'))}</sheetData></worksheet>`.replaceAll(
      p,
      '',
    ),
    'xl/worksheets/s.xml': `<${p}worksheet xmlns${prefix && `:${prefix}`}="x"><${p}cols/><${p}sheetData>${row(2, text('Id'), text('Name'), text('Cost'))}${row(3, text('a'), text('Ann'), sum)}${row(5, text('b'), text('Bob'), sum)}</${p}sheetData><${p}pageMargins/></${p}worksheet>`,
  });
};

test.each(['', 'x'])('rows of a sheet are replaced, and all else in the workbook stays (prefix "%s")', async prefix => {
  const bytes = book(prefix);
  // The same object must go to replaceRows: its rows array is the key under which the reader
  // stored the row numbers 2, 3 and 5.
  const [, old] = await readXlsx(bytes);
  expect(old!.rows).toEqual([
    ['Id', 'Name', 'Cost'],
    ['a', 'Ann', '5'],
    ['b', 'Bob', '5'],
  ]);
  // Rows are written without gaps from row 2 on, so Ann stays in row 3, Bob moves from 5 to 4, and
  // the new row without a "from" lands in 5.
  const next = await replaceRows(bytes, old!, [
    { cells: ['Id', 'Name', 'Cost'], from: 0 },
    { cells: ['a', 'Anna & Co', '5'], from: 1 },
    { cells: ['b', 'Bob', '5'], from: 2 },
    { cells: ['12', '', 'x'] },
  ]);
  const [notes, steps] = await readXlsx(next);
  expect([notes!.rows, steps!.rows]).toEqual([
    [['keep']],
    [
      ['Id', 'Name', 'Cost'],
      ['a', 'Anna & Co', '5'],
      ['b', 'Bob', '5'],
      ['12', '', 'x'],
    ],
  ]);
  const files = readZip(next);
  const sheet = textOfBytes(files['xl/worksheets/s.xml']!);
  // The first formula stands where it stood, the second row has moved up.
  expect(sheet.match(/A1\+1/g)).toHaveLength(1);
  expect(sheet).toMatch(/<(x:)?c r="A5" s="3"><(x:)?v>12/);
  // The new cell takes style 7 from the rows below the header; the header's own cell in this
  // column has style 3.
  expect(sheet).toMatch(/r="C5" s="7" t="inlineStr"/);
  expect(sheet).toMatch(/pageMargins/);
  expect(Object.keys(files)).not.toContain('xl/calcChain.xml');
  // An entry left in either list would point to a part that is gone.
  expect(textOfBytes(files['[Content_Types].xml']!) + textOfBytes(files['xl/_rels/workbook.xml.rels']!)).not.toMatch(
    /calc/,
  );
});

test('the title above a table stays where it is', async () => {
  const rows = [['Steps of June', '', ''], [], ['Id', 'Name', 'Next'], ['a', 'Ask', 'b'], ['b', 'Bill', '']];
  const bytes = await writeXlsx(rows, 'S');
  const [old] = await readTableFile('s.xlsx', bytes);
  const next = await replaceRows(bytes, old!, [
    { cells: old!.rows[0]!, from: 0 },
    { cells: ['b', 'Bill', ''], from: 2 },
  ]);
  expect(await readTableFile('s.xlsx', next)).toEqual([
    {
      name: 'S',
      above: [['Steps of June']],
      rows: [
        ['Id', 'Name', 'Next'],
        ['b', 'Bill'],
      ],
    },
  ]);
});

test('a changed day stays a day for the workbook', async () => {
  const files = readZip(book());
  const cells = '<c r="A2" t="inlineStr"><is><t>Due</t></is></c>';
  // The first "</R" is the end tag of the whole list, since the entries before it close
  // themselves.
  const bytes = writeZip({
    ...files,
    'xl/_rels/workbook.xml.rels': textOfBytes(files['xl/_rels/workbook.xml.rels']!).replace(
      '</R',
      '<Relationship Id="d" Type="t/styles" Target="styles.xml"/></R',
    ),
    'xl/styles.xml': `<styleSheet ${NS}><cellXfs><xf numFmtId="0"/><xf numFmtId="14"/></cellXfs></styleSheet>`,
    'xl/worksheets/s.xml': `<worksheet ${NS}><sheetData><row r="2">${cells}</row><row r="3"><c r="A3" s="1"><v>46427</v></c></row></sheetData></worksheet>`,
  });
  const [, old] = await readXlsx(bytes);
  expect(old!.rows[1]).toEqual(['2027-02-09']);
  const next = await replaceRows(bytes, old!, [
    { cells: ['Due'], from: 0 },
    { cells: ['2027-02-11'], from: 1 },
  ]);
  // The old cell pairs 2027-02-09 with 46427, so two days later gives 46429, still in style 1.
  expect(textOfBytes(readZip(next)['xl/worksheets/s.xml']!)).toContain('<c r="A3" s="1"><v>46429</v></c>');
});
