/*
 * Runs readNumber on texts with currency signs, groups and either decimal sign, and on texts that
 * must give NaN.
 */
import { expect, test } from 'vitest';
import { readNumber } from './read-number.ts';

/**
 * toBe compares as Object.is does, so NaN equals itself here.
 */
const none = Number.NaN;

test.each([
  ['12', 12],
  ['$1,234.50', 1234.5],
  ['1.234,50 €', 1234.5],
  ['1 234,5', 1234.5],
  ["CHF 1'234", none],
  ["1'234.50", 1234.5],
  ['12,5 %', 12.5],
  ['12,34,567.5', 1234567.5],
  ['1,234', 1234],
  ['-1,234,567', -1234567],
  ['1.234.567', 1234567],
  ['0,125', 0.125],
  ['2.125', 2.125],
  ['−5', -5],
  ['.5', 0.5],
  ['1.5e3', 1500],
  ['', none],
  ['n/a', none],
  ['0x10', none],
  ['12.05.2024', none],
  ['1,2,3', none],
  ['1.2.3', none],
  ['1e999', none],
])('%s reads as %d', (text, value) => {
  expect(readNumber(text)).toBe(value);
});
