/*
 * Drives the date field by typing and by keys in a real browser, with German dates. `Field` plays
 * the owner of the value: it feeds each change back, mirrors the present value in `day` and logs
 * the changes in `given`. The region is shared by the whole module, so it is set before each test
 * and put back afterwards.
 */
import { render } from 'preact';
import { useState } from 'preact/hooks';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setRegion } from '../lib/region.ts';
import './base.css';
import { DateField } from './date-field.tsx';
import './theme.css';

let day = '';
let given: string[] = [];

function Field() {
  const [value, setValue] = useState('2027-01-30');
  day = value;
  const onChange = (next: string) => {
    given.push(next);
    setValue(next);
  };
  return <DateField value={value} onChange={onChange} label="Due" />;
}

const input = () => document.querySelector('input')!;
const focused = () => document.activeElement?.getAttribute('aria-label');

beforeEach(() => {
  setRegion('de-DE');
  given = [];
});
afterEach(() => {
  render(null, document.body);
  setRegion('en-US');
});

test('a date is typed as people here write it, and taken when it is whole', async () => {
  render(<Field />, document.body);
  expect(input().value).toBe('30.01.2027');
  // The second text has no separators: "08022027" is read as day 08, month 02, year 2027.
  for (const text of ['8.2.2028', '08022027']) {
    await userEvent.fill(input(), text);
    await userEvent.tab();
  }
  expect([given, input().value]).toEqual([['2028-02-08', '2027-02-08'], '08.02.2027']);
  // An unreadable text is not handed on: the value stays, and the input carries the reason.
  await userEvent.fill(input(), 'soon');
  expect([day, input().validationMessage]).toEqual(['2027-02-08', '"soon" can\'t be read as a date.']);
});

test('the calendar is opened, read and left by keys', async () => {
  render(<Field />, document.body);
  input().focus();
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.poll(focused).toBe('Saturday, 30 January 2027');
  expect(document.querySelector('th')!.abbr).toBe('Monday');
  // February 2027 has 28 days, so a month after the 30th of January ends on the 28th.
  await userEvent.keyboard('{PageDown}');
  await expect.poll(focused).toBe('Sunday, 28 February 2027');
  // The 28th is a Sunday, the last day of a German week: Home goes to Monday the 22nd, the arrow
  // to the 23rd.
  await userEvent.keyboard('{Home}{ArrowRight}{Enter}');
  await expect.poll(() => [day, document.activeElement]).toEqual(['2027-02-23', input()]);
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.poll(focused).toBe('Tuesday, 23 February 2027');
  // The arrow only moves the focus, to 2 March; Escape leaves the value alone.
  await userEvent.keyboard('{ArrowDown}{Escape}');
  await expect.poll(() => [day, document.activeElement]).toEqual(['2027-02-23', input()]);
});
