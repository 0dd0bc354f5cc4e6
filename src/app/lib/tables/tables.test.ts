/*
 * Checks reading and writing of tables without a browser: delimited text, JSON, Excel and
 * OpenDocument workbooks, and the CSV, web page and workbook that are written. Most tests build a
 * small file in memory, send it through readTableFile by way of rowsOf and compare the rows.
 * Written workbooks are both read back and opened as a zip, since reading back alone would not
 * show whether a cell was kept as a number or as a text.
 */
import { expect, test } from 'vitest';
import { bytesOfText, readZip, textOfBytes, writeZip } from '../zip.ts';
import { colIndex, colLetters } from './columns.ts';
import { csvText, parseDelimited } from './delimited.ts';
import { readTableFile } from './read-table-file.ts';
import { tablePage } from './table-page.ts';
import { formatsOfRow } from './table-sheet.ts';
import { writeXlsx } from './write-xlsx.ts';

/**
 * The path matters even though no file is opened, because its ending takes part in choosing the
 * reader. Strings become bytes first, while byte arrays go in as they are, which lets a test use
 * bytes that are not valid UTF-8.
 */
const rowsOf = async (path: string, content: string | Uint8Array) => {
  const bytes = typeof content === 'string' ? bytesOfText(content) : content;
  return (await readTableFile(path, bytes)).map(({ rows }) => rows);
};

test.each([
  [
    'a semicolon in the first line',
    'a;b;c\n1;2,5;3\n',
    [
      ['a', 'b', 'c'],
      ['1', '2,5', '3'],
    ],
  ],
  [
    'commas in a quoted name',
    '"Name, first";Age\nAnn;9',
    [
      ['Name, first', 'Age'],
      ['Ann', '9'],
    ],
  ],
  ['nothing that parts', 'a\r\nb', [['a'], ['b']]],
  ['a line that tells the delimiter', '\ufeffsep=|\r\na,b|c;d;e', [['a,b', 'c;d;e']]],
  ['quotes', '"x""y",24" pipe,"two\nlines" more\n', [['x"y', '24" pipe', 'two\nlines more']]],
  [
    'blank rows and an empty last cell',
    '\ufeffa,b\n , \n\r1,',
    [
      ['a', 'b'],
      ['1', ''],
    ],
  ],
  ['a quote that never ends', 'a,"b\nc', [['a', 'b\nc']]],
])('text with %s', (_, text, rows) => {
  // parseDelimited is called directly here, so these rows show the splitting alone, before a
  // header is looked for or numbers are interpreted. Rows of blank cells are dropped, but an empty
  // last cell stays: "1," gives two cells. A quote counts as one only at the start of a cell, so
  // 24" pipe keeps its own.
  expect(parseDelimited(text)).toEqual(rows);
});

test('a file is read as what its name says, else as what it begins with', async () => {
  // The name wins over the content: this begins like JSON but is split at the semicolon. Further
  // down, a.data says nothing, so the bracket behind the blank makes it JSON.
  expect(await rowsOf('/d/a.b.csv', '{"a";1')).toEqual([[['{"a"', '1']]]);
  expect(await rowsOf('a.txt', 'a,b\tc')).toEqual([[['a,b', 'c']]]);
  expect(await rowsOf('a.data', ' [{"a":1}]')).toEqual([[['a'], ['1']]]);
  expect((await readTableFile('/d/a.b.csv', bytesOfText('x')))[0]!.name).toBe('a.b');
  await expect(rowsOf('a.xlsx', Uint8Array.of(0xd0, 0xcf, 0x11, 0xe0, 1))).rejects.toThrow('password');
  // The second row has 100,001 cells, the last of them empty, which is too wide to be accepted as
  // a table.
  await expect(rowsOf('a.csv', `a;b\n${'x;'.repeat(100_000)}`)).rejects.toThrow('is no table');
});

test.each([
  ['a decimal comma', '1.234 €|12,5 €|1,250|n/a|1.234,5', '1234 €|12,5 €|1,2500|n/a|1.234,5'],
  ['a leading zero', '0,500|2,000', '0,500|2,0000'],
  ['two groups', '1.234|1.234.567', '1234|1.234.567'],
  ['a decimal point', '1.234|12.5|1,5', '1.234|12.5|1,5'],
  ['a list', '1,2,3|9,10|99,100', '1,2,3|9,10|99,100'],
  ['nothing', '1.101|1.102|12', '1.101|1.102|12'],
])('%s in a column tells what its other numbers mean', async (_, cells, read) => {
  // Each amount gets a line of its own with the same room, 2.125. That column has nothing to tell
  // what its point means, so it must stay unchanged whatever the amounts beside it show.
  const text = `Room;Amount\n2.125;${cells.replaceAll('|', '\n2.125;')}`;
  const [[, ...rows] = []] = await rowsOf('a.csv', text);
  // With 12,5 in the column, the comma is decimal: 1.234 becomes 1234, and 1,250 becomes 1,2500,
  // the same value but no longer with three digits that could pass for a group of thousands. In
  // the list case the commas part items, so nothing changes.
  expect(rows).toEqual(read.split('|').map(cell => ['2.125', cell]));
});

test('accents of ordinary files stay, and empty columns at the end go', async () => {
  // The bytes spell "é;b;;" and "1; ;". A lone 0xe9 is not valid UTF-8, so the accent must come
  // from a single-byte reading. The blank in the second column stays because b stands in that
  // column, while the columns behind it have no text and go.
  expect(await rowsOf('a.csv', Uint8Array.of(0xe9, 59, 98, 59, 59, 10, 49, 59, 32, 59))).toEqual([
    [
      ['é', 'b'],
      ['1', ' '],
    ],
  ]);
});

test.each([
  [
    '{"n": 1, "items": [{"a": 1, "b": {"c": true}}, {"a": null, "d": [1, {"e": 2}]}]}',
    [
      ['a', 'b.c', 'd'],
      ['1', 'true', ''],
      ['', '', '1, {"e":2}'],
    ],
  ],
  ['[1, "x"]', [['value'], ['1'], ['x']]],
  ['{"a": 1}', [['a'], ['1']]],
  ['5', []],
])('JSON %s', async (text, rows) => {
  // In the first case the list inside the record supplies the rows, and n beside it is dropped.
  // Nested objects become dotted columns, null becomes an empty text, and a list inside a cell is
  // joined with commas. Bare values get the column "value", and a lone number gives no rows.
  expect(await rowsOf('a.json', text)).toEqual([rows]);
});

test.each([
  ['a list', (list: string) => list],
  ['a record with a list', (list: string) => `{"n": {"a": [1]}, "title": "[,]", "items": ${list}, "end": []}`],
])('a long JSON text that is %s is read like a short one', async (_, within) => {
  // The texts hold quotes, backslashes, brackets and commas, which must not be taken for the
  // structure around them. The record that wraps the list adds more of this: a shorter list before
  // it, a title made of brackets and an empty list behind it.
  const items = Array.from({ length: 30_000 }, (_, i) => ({
    id: i,
    text: 'a "b" \\\\ ], {'.repeat(5),
    list: [i, 'x'],
  }));
  const rows = (count: number) => rowsOf('a.json', within(JSON.stringify(items.slice(0, count), null, 1)));
  const [[long], [short]] = await Promise.all([rows(items.length), rows(9)]);
  expect(long).toHaveLength(items.length + 1);
  // Nine records and the header make the ten rows of the short reading.
  expect(long!.slice(0, 10)).toEqual(short);
  // Taking off the length of the whole wrapper and nine characters more puts the end inside the
  // list in both cases; for the bare list the wrapper has no length.
  const cut = within(JSON.stringify(items)).slice(0, -within('').length - 9);
  await expect(rowsOf('a.json', cut)).rejects.toThrow('damaged or incomplete');
});

/** A workbook with the given parts of its first sheet. */
function workbook(sheetData: string, { shared = '', book = '' } = {}) {
  // The s of a cell is an index into cellXfs, from 0, so s="1" is the date format 14. The xf in
  // cellStyleXfs must not be counted: it would shift the indexes, and s="1" would find the plain
  // style. The sheet "gone" refers to a relation that does not exist and is left out. The tags of
  // the sheet get a prefix, so they have to be found by their local names.
  return writeZip({
    'xl/workbook.xml': `<workbook xmlns:r="r">${book}<sheets><sheet name="a &gt; id='2'" sheetId="1" r:id="rId1"/><sheet name="gone" r:id="rId9"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': '<Relationships><Relationship Id="rId1" Target="/xl/s.xml"/></Relationships>',
    'xl/sharedStrings.xml': `<sst>${shared}</sst>`,
    'xl/styles.xml':
      '<styleSheet><numFmts><numFmt numFmtId="170" formatCode="0 &quot;dd&quot;"/><numFmt numFmtId="171" formatCode="[h]:mm"/><numFmt numFmtId="172" formatCode="[$-409]m/d;@"/><numFmt numFmtId="173" formatCode="00000"/><numFmt numFmtId="174" formatCode="dd\\.mm\\.yyyy"/></numFmts>' +
      '<cellStyleXfs><xf numFmtId="14"/></cellStyleXfs>' +
      '<cellXfs><xf/><xf numFmtId="14"/><xf numFmtId="22"/><xf numFmtId="170"/><xf numFmtId="171"/><xf numFmtId="172"/><xf numFmtId="9"/><xf numFmtId="10"/><xf numFmtId="173"/><xf numFmtId="174"/></cellXfs></styleSheet>',
    'xl/s.xml': `<x:worksheet xmlns:x="m"><x:sheetData>${sheetData.replace(/<(\/?)/g, '<$1x:')}</x:sheetData></x:worksheet>`,
  });
}

test.each([
  ['a number', '<c><v>0.30000000000000004</v></c>', '0.3'],
  ['a long number', '<c><v>123456789012345680</v></c>', '123456789012346000'],
  ['a date', '<c s="1"><v>25569</v></c>', '1970-01-01'],
  ['a date with its time', '<c s="2"><v>25569.5</v></c>', '1970-01-01 12:00'],
  ['a date shown without its year', '<c s="5"><v>45356</v></c>', '2024-03-05'],
  ['a time', '<c s="2"><v>0.354166666666667</v></c>', '08:30'],
  ['many hours', '<c s="4"><v>1.5</v></c>', '36:00'],
  ['a number with a unit', '<c s="3"><v>7</v></c>', '7'],
  ['a postal code', '<c s="8"><v>1067</v></c>', '01067'],
  ['a truth value', '<c t="b"><v>1</v></c>', 'TRUE'],
  ['a day before March 1900', '<c s="1"><v>59</v></c>', '1900-02-28'],
  ['a date as text', '<c t="d" s="1"><v>2024-03-05T00:00:00</v></c>', '2024-03-05'],
  ['a moment as text', '<c t="d"><v>2024-03-05T08:30:00Z</v></c>', '2024-03-05 08:30'],
  ['an error', '<c t="e"><v>#N/A</v></c>', '#N/A'],
  ['what a formula gives', '<c t="str"><f>A1&amp;"&lt;"</f><v>a&amp;b</v></c>', 'a&b'],
  ['a text of its own', '<c t="inlineStr"><is><r><t>a_x000D_</t></r><r><t>b</t></r></is></c>', 'a\rb'],
])('a workbook cell that holds %s', async (_, cell, text) => {
  // Numbers are cut to 15 significant digits, which turns 0.30000000000000004 into 0.3. Times are
  // parts of a day: 0.354166666666667 of 24 hours is 08:30, and 1.5 days under [h]:mm are 36:00.
  // The letters d in the unit format are quoted, so 7 stays a number. Day 59 is 1900-02-28, and
  // beyond it workbooks count a 29 February that 1900 did not have.
  expect(await rowsOf('a.xlsx', workbook(`<row>${cell}</row>`))).toEqual([[[text]]]);
});

test('dates of a column keep their form', async () => {
  const rows =
    '<row><c t="str"><v>Due</v></c><c t="str"><v>Paid</v></c></row><row><c s="9"><v>46392</v></c><c s="1"><v>46392</v></c></row>';
  const [sheet] = await readTableFile('a.xlsx', workbook(rows));
  // Both columns hold the same day and read as the same text; what differs is kept beside the
  // rows, in formats.
  expect([sheet!.rows[1], sheet!.formats]).toEqual([
    ['2027-01-05', '2027-01-05'],
    ['dd.mm.yyyy', 'Short Date'],
  ]);
});

test('numbers of a column keep the formats that their cells have', async () => {
  const row = (cells: string) => `<row>${cells}</row>`;
  const text = (s: string) => `<c t="str"><v>${s}</v></c>`;
  const number = (style: number, value: string) => `<c s="${style}"><v>${value}</v></c>`;
  const rows = [
    row(text('Share') + text('Part')),
    row(number(6, '0.13') + number(6, '0.5')),
    row(number(7, '0.125') + number(6, '0.7')),
    row(number(0, '7') + number(6, '1')),
  ];
  const [sheet] = await readTableFile('a.xlsx', workbook(rows.join('')));
  // The first column mixes three styles, so it has no common format and the formats are kept per
  // row; the second shows all its numbers as 0%.
  expect(sheet!.formats).toEqual([undefined, '0%']);
  // The map is keyed by the row arrays themselves. slice copies the outer array but keeps the same
  // rows, whereas copied rows would find nothing.
  expect(sheet!.rows.slice(1).map(row => formatsOfRow.get(row))).toEqual([['0%'], ['0.00%'], ['']]);
});

test('a workbook whose parts lie in folders of their own, and its hidden sheets last', async () => {
  const relation = (type: string, id: string, target: string) =>
    `<Relationship Id="${id}" Type="http://x/${type}" Target="${target}"/>`;
  const bytes = writeZip({
    '_rels/.rels': `<Relationships>${relation('officeDocument', 'a', 'book/main.xml')}</Relationships>`,
    'book/main.xml':
      '<workbook xmlns:r="r"><sheets><sheet state="veryHidden" r:id="d"/><sheet name="S" r:id="b"/></sheets></workbook>',
    'book/_rels/main.xml.rels': `<Relationships>${relation('worksheet', 'd', '../s/2.xml')}${relation('worksheet', 'b', '../s/1.xml')}${relation('sharedStrings', 'c', './t.xml')}</Relationships>`,
    'book/t.xml': '<sst><si><t>here</t></si></sst>',
    's/1.xml': '<worksheet><sheetData><row><c t="s"><v>0</v></c></row></sheetData></worksheet>',
    's/2.xml': '<worksheet><sheetData><row><c><v>1</v></c></row></sheetData></worksheet>',
  });
  expect(await rowsOf('a.xlsx', bytes)).toEqual([[['here']], [['1']]]);
});

test.each([
  ['a title', 'Server list;;\n;;\nName;Room;Load\na;1;2\nb;1;3', 'Name'],
  ['a title that has a comma', 'Staff, exported by HR\n\nName;Room;Share\na;1;0,5\nb;1;1,0', 'Name'],
  ['groups and subtotals', 'Parts;;\nItem;Cost;Of\nA;;\nx;1;2\nSubtotal;;\nB;;\ny;1;2\nSubtotal;;', 'Item'],
  ['remarks that have a value', 'As of;May;;;\nBy;Ann;;;\nId;A;B;C;D\n1;2;3;4;5', 'Id'],
  ['only two columns', 'Sizes\nName;Width\na;1', 'Name'],
  ['gaps in its rows', 'Name;A;B;C\na;;;\nb;1;;\nc;;1;2', 'Name'],
  ['a header that lacks names', 'Name;A;;B\na;1;2;3', 'Name'],
  ['one column', 'Name\na\nb', 'Name'],
])('the header is found in a table with %s', async (_, text, name) => {
  // The first cell of the first row tells which line was taken as the header. In the second case
  // the title has a comma, which must not win as the delimiter over the semicolons below it.
  expect((await rowsOf('a.csv', text))[0]![0]![0]).toBe(name);
});

test('damaged files say so in words', async () => {
  // If a file is read after all, this gives its rows instead of a message, and the comparison with
  // a text fails.
  const said = (path: string, content: string | Uint8Array) => rowsOf(path, content).catch(error => error.message);
  const whole = await writeXlsx([['a'], ['b']]);
  expect(await said('a.xlsx', whole.slice(0, 300))).toBe('The file is damaged or incomplete');
  expect(await said('a.xlsx', 'nonsense')).toBe('This workbook is damaged or incomplete.');
  expect(await said('a.json', '[{"a": 1')).toBe('This JSON file is damaged or incomplete.');
});

test('a workbook: rows in their places, readings left out, dates that count from 1904', async () => {
  const shared =
    '<si><t>東京</t><rPh sb="0" eb="2"><t>トウキョウ</t></rPh><phoneticPr/></si><si><r><t>a</t></r><r><t xml:space="preserve"> b</t></r></si>';
  // The rows are out of order and the second cell has no reference, so it belongs behind C3, in
  // D3. H3 has a style but no value, and A4 asks for a shared string that does not exist; neither
  // leaves a trace in the result.
  const rows =
    '<row r="3"><c r="C3" t="s"><v>1</v></c><c t="s"><v>0</v></c><c r="H3" s="1"/></row><row r="2"><c r="A2" s="1"><v>0</v></c></row><row r="4"><c r="A4" t="s"><v>7</v></c></row>';
  const bytes = workbook(rows, { shared, book: '<workbookPr date1904="1"/>' });
  // Day 0 is 1904-01-01 in this way of counting. The row that the sheet lacks is not filled in,
  // but the columns in front of C3 are.
  expect(await readTableFile('A.XLSM', bytes)).toEqual([
    { name: "a > id='2'", formats: ['Short Date'], rows: [['1904-01-01'], ['', '', 'a b', '東京']] },
  ]);
  await expect(rowsOf('a.xlsx', writeZip({ a: 'b' }))).rejects.toThrow('This is not an Excel workbook.');
});

test('an OpenDocument spreadsheet', async () => {
  const empty =
    '<table:table-row table:number-rows-repeated="1000000"><table:table-cell table:number-columns-repeated="16384"/></table:table-row>';
  // A million repeated rows of 16,384 cells stand at the end, so repeats of empty cells must not
  // be written out. The value 1234 shown as 1.234 is read as 1234, but 1234.4 shown as 1,234 keeps
  // its shown text. A remark on a cell is not part of its text.
  const content = `<office:document-content><table:table table:name="T">${empty.replace('1000000', '2')}
    <table:table-row><table:table-cell table:number-columns-repeated="2"><text:p>a<text:s text:c="2"/><text:span>b</text:span></text:p><text:p>c</text:p></table:table-cell>
    <table:table-cell office:value="1.5"/><table:table-cell office:value="2"><office:annotation><text:p>note</text:p></office:annotation><text:p>2 €</text:p></table:table-cell>
    <table:table-cell office:value="1234"><text:p>1.234</text:p></table:table-cell><table:table-cell office:value="1234.4"><text:p>1,234</text:p></table:table-cell></table:table-row>
    <table:table-row table:number-rows-repeated="2000"><table:table-cell/><table:table-cell><text:p>x</text:p></table:table-cell></table:table-row>${empty}</table:table>
    <table:table table:name="Empty">${empty}</table:table></office:document-content>`;
  const [sheet, ...more] = await readTableFile('a.ods', writeZip({ 'content.xml': content }));
  // One row and the 2,000 repeated ones, of which 1,000 are kept, make 1,001. The empty rows in
  // front don't count, and the empty table is left out.
  expect([sheet!.name, sheet!.rows.length, more]).toEqual(['T', 1001, []]);
  expect(sheet!.rows.slice(0, 2)).toEqual([
    ['a  b\nc', 'a  b\nc', '1.5', '2 €', '1234', '1,234'],
    ['', 'x'],
  ]);
  await expect(rowsOf('a.ods', writeZip({ a: 'b' }))).rejects.toThrow('This is not an OpenDocument spreadsheet.');
});

test('a written workbook is read back as it was; only what stays the same becomes a number', async () => {
  const rows = [
    ['Id', '1', 'Text'],
    ['007', '12', ' a <&">\n_x0041_'],
    ['1234567890123456', '-1.5', '1.5e3'],
  ];
  const bytes = await writeXlsx(rows, 'a/b: a name that is far too long');
  expect(await readTableFile('a.xlsx', bytes)).toEqual([{ name: 'a_b_ a name that is far too lon', rows }]);
  const sheet = textOfBytes(readZip(bytes)['xl/worksheets/sheet1.xml']!);
  // In the header, 1 stays a text. So do 007 for its leading zero, the number with 16 digits
  // because 15 are the most, and 1.5e3 for its exponent.
  expect(sheet.match(/<c r="\w+"><v>[^<]*/g)).toEqual(['<c r="B2"><v>12', '<c r="B3"><v>-1.5']);
  expect((await readTableFile('a.xlsx', await writeXlsx([], '')))[0]).toEqual({ name: 'Sheet1', rows: [] });
});

test('zeros at the end of numbers show in a workbook; where they tell names apart, these are texts', async () => {
  const rows = [
    ['Step', 'Cost'],
    ['1.1', '12.50'],
    ['1.10', '7'],
  ];
  const bytes = await writeXlsx(rows);
  const sheet = textOfBytes(readZip(bytes)['xl/worksheets/sheet1.xml']!);
  // Without its zeros 12.50 would be 12.5, which no other cell of the column is, so it becomes a
  // number with style 4: 2 for dates plus its two decimals. 1.10 would become 1.1, which is there
  // already, so the whole first column is written as texts.
  expect(sheet.match(/<c r="\w+"[^>]*><v>[^<]*/g)).toEqual(['<c r="B2" s="4"><v>12.50', '<c r="B3"><v>7']);
  const [book] = await readTableFile('a.xlsx', bytes);
  expect([book!.rows.map(([step]) => step), book!.texts]).toEqual([['Step', '1.1', '1.10'], [0]]);
});

test('days can be written as dates, with which workbooks count', async () => {
  const rows = [['2027-01-01'], ['2027-03-01'], ['2027-02-30'], ['1850-01-01']];
  const bytes = await writeXlsx(rows, 'Plan');
  const sheet = textOfBytes(readZip(bytes)['xl/worksheets/sheet1.xml']!);
  // Only 2027-03-01 becomes a date. The first row is the header, 30 February is no day, and 1850
  // lies before the days that workbooks count.
  expect(sheet.match(/(?<=<v>)[^<]*/g)).toEqual(['46447']);
  expect((await readTableFile('a.xlsx', bytes))[0]!.rows).toEqual(rows);
});

test('CSV and a web page of rows', () => {
  expect(
    csvText([
      ['a,b', 'c"d', 'e\rf'],
      ['1', ''],
    ]),
  ).toBe('"a,b","c""d","e\rf"\r\n1,');
  // The s flag lets the dots run across the line breaks between the title, the header and the
  // body.
  expect(tablePage('<T>', [['a'], ['<b>']])).toMatch(/<title>&lt;T&gt;.*<th>a<\/th>.*<td>&lt;b&gt;<\/td>/s);
});

test('texts that look like formulas are told to be texts in CSV, and read back as they were', () => {
  const cells = [
    '=1+1',
    '+cmd|x',
    '-5',
    '-5 %',
    '- item',
    '@me',
    "'=2",
    "it's",
    '-',
    '+49 (30) 1-2',
    'a;=cmd|x;-5',
    'a\n- b\n-2+A(1)',
    // Where cells part at semicolons, the quotes before the formula are an empty text.
    'b;"=cmd|x;',
    ' =2',
  ];
  const text = csvText([cells]);
  // An apostrophe in front marks a text that a spreadsheet would calculate. Plain numbers,
  // percentages and the phone number go without, and "'=2" gets a second one so that reading can
  // take one away again. The places behind semicolons and line breaks count too, because a program
  // that splits there would start a cell with them.
  expect(text).toBe(
    "'=1+1,'+cmd|x,-5,-5 %,'- item,'@me,''=2,it's,-,+49 (30) 1-2,a;'=cmd|x;-5,\"a\n- b\n'-2+A(1)\",\"b;\"\"'=cmd|x;\",' =2",
  );
  expect(parseDelimited(text)).toEqual([cells]);
});

test('columns and their letters', () => {
  for (const [index, letters] of [
    [0, 'A'],
    [25, 'Z'],
    [26, 'AA'],
    [701, 'ZZ'],
    [702, 'AAA'],
  ] as const) {
    expect(colLetters(index)).toBe(letters);
    // colIndex gets a whole cell reference and must ignore the row number. Letters have no zero,
    // so AA follows Z: index 26 is AA, and 701 is the last one with two letters.
    expect(colIndex(`${letters}12`)).toBe(index);
  }
});
