/*
 * Checks how tables come out of XML files, web pages, the clipboard and a picked file. The
 * clipboard and the file dialog are stood in for through setBridge; what it returns is kept in
 * restore, which runs after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { setBridge } from '../bridge.ts';
import { bytesOfText } from '../zip.ts';
import { clipboardTable } from './clipboard-table.ts';
import { DATA_FILES, pickDataFile } from './pick-data-file.ts';
import { readTableFile } from './read-table-file.ts';

let restore = () => {};
afterEach(() => restore());

const xmlRows = async (text: string) => (await readTableFile('a.xml', bytesOfText(text)))[0]!.rows;

test('the records of an XML file are the elements that are most beside each other', async () => {
  // The list holds three elements named row, while data holds one title and one list, so the three
  // are the records. The attribute m:id keeps its prefix, m:name loses it, and the record with
  // neither attributes nor children fills a column of its own name.
  const text = `<?xml version="1.0"?><data><title>x</title><list>
    <m:row xmlns:m="m" m:id="1"><m:name> Ann </m:name></m:row><row id="2"/><row>plain</row></list></data>`;
  expect(await xmlRows(text)).toEqual([
    ['m:id', 'name', 'id', 'row'],
    ['1', 'Ann', '', ''],
    ['', '', '2', ''],
    ['', '', '', 'plain'],
  ]);
  await expect(xmlRows('<a><b></a>')).rejects.toThrow('This XML file could not be read.');
});

test('a web page that is called a workbook is read as its tables', async () => {
  const page =
    '<!-- portal --><html xmlns:x="urn:x"><table><tr><td>Orders<tr><th>Id<th>Sum<tr><td>1<td>1.234<tr><td>2<td>9,5</table></html>';
  // 9,5 shows that the column has decimal commas, so the point in 1.234 parts thousands.
  const read = (text: string) => readTableFile('orders.xls', bytesOfText(text));
  expect(await read(page)).toEqual([
    {
      name: 'orders',
      above: [['Orders']],
      rows: [
        ['Id', 'Sum'],
        ['1', '1234'],
        ['2', '9,5'],
      ],
    },
  ]);
  await expect(read('<html><p>Please log in</p></html>')).rejects.toThrow('without a table');
  await expect(read('<?xml version="1.0"?><Workbook/>')).rejects.toThrow('old XML format');
});

const paste = (text: string, html = '') => {
  restore = setBridge({ clipRead: async () => ({ text, html, svg: '', shapes: null, image: null, formats: [] }) });
  return clipboardTable();
};

test('a table on the clipboard comes from its web page, else from its text', async () => {
  // The second place of a colspan and the place below a rowspan stay as empty texts, so that later
  // cells keep their columns. The blank last row and the second table are left out.
  const html = `<p>x<TABLE><tr><th>a<th colspan=2>b
      c<tr><td rowspan=2>1<br>2<td>3<td>4<tr><td>5<td>6<tr><td> </table><table><tr><td>other</table>`;
  expect((await paste('a b', html))?.rows).toEqual([
    ['a', 'b c', ''],
    ['1\n2', '3', '4'],
    ['', '5', '6'],
  ]);
  expect(await paste('a,b\tc\n1\t2', '<b>a,b</b>')).toEqual({
    name: 'Pasted',
    rows: [
      ['a,b', 'c'],
      ['1', '2'],
    ],
  });
  expect(await paste(' \n ')).toBeUndefined();
});

test('a data file is asked for and read; nothing when the user cancels', async () => {
  const asked: unknown[] = [];
  let answer: string | null = 'C:\\d\\a.csv';
  restore = setBridge({
    openDialog: (async (options: unknown) => {
      asked.push(options);
      return answer;
    }) as never,
    readFile: async () => bytesOfText('a;b') as never,
  });
  expect(await pickDataFile('T')).toEqual({ path: answer, name: 'a.csv', tables: [{ name: 'a', rows: [['a', 'b']] }] });
  expect(asked).toEqual([{ title: 'T', filters: DATA_FILES }]);
  // The dialog reads this variable when it is called, so the next pick counts as cancelled.
  answer = null;
  expect(await pickDataFile()).toBeUndefined();
});
