/*
 * Mounts a two-column table of controlled fields, sends it made-up paste events and checks the
 * rows that come out. Each event goes in at an input and bubbles to the table's `onPaste`. The
 * fields then fill one after the other, so results are polled rather than read at once. The second
 * paste builds on the rows left by the first.
 */
import { render } from 'preact';
import { useState } from 'preact/hooks';
import { expect, test } from 'vitest';
import { setRegion } from '../lib/region.ts';
import { NumberField, TextField } from './fields.tsx';
import { usePastedCells } from './pasted-cells.ts';

test('cells that are pasted into a field of a table go into the fields from there on, in new rows if needed', async () => {
  let rows: { name: string; size: number }[] = [];
  function Table() {
    const [list, setList] = useState([
      { name: 'a', size: 1 },
      { name: 'b', size: 2 },
    ]);
    rows = list;
    // `list` is the one of this render, so two changes without a render between them would lose
    // the first.
    const set = (at: number, more: object) => setList(list.map((row, i) => (i === at ? { ...row, ...more } : row)));
    return (
      <table onPaste={usePastedCells(() => setList([...list, { name: '', size: 0 }]))}>
        {list.map(({ name, size }, i) => (
          <tr key={i}>
            <td>
              <TextField value={name} onChange={name => set(i, { name })} />
            </td>
            <td>
              <NumberField value={size} onChange={size => set(i, { size })} />
            </td>
          </tr>
        ))}
      </table>
    );
  }
  render(<Table />, document.body);
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    // With two inputs to a row, index 2 is the name in the second row, so row `a` above it must
    // stay as it is.
    document.querySelectorAll('input')[2]!.dispatchEvent(event);
    return event.defaultPrevented;
  };
  // The line break at the end is trimmed before the test for several cells, so this stays an
  // ordinary paste.
  expect(paste('one word\n')).toBe(false);
  // The second record falls on row index 2, which doesn't exist yet, so `addRow` has to run before
  // it is entered.
  expect(paste('x\t5\r\n"y, z"\t6\r\n')).toBe(true);
  await expect
    .poll(() => rows)
    .toEqual([
      { name: 'a', size: 1 },
      { name: 'x', size: 5 },
      { name: 'y, z', size: 6 },
    ]);
  // Spreadsheets copy thousands as they show them.
  setRegion('de-DE');
  // In this region the dot groups thousands, so 12.480 has to arrive as 12480 and not as about
  // twelve and a half.
  paste('x\t12.480\r\ny\t9.300\r\n');
  await expect.poll(() => rows.slice(1).map(({ size }) => size)).toEqual([12480, 9300]);
});
