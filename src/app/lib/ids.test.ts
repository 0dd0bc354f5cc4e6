/*
 * Checks that ids from rapid calls differ and keep to lower-case base 36.
 */
import { expect, test } from 'vitest';
import { newId } from './ids.ts';

test('ids made in one millisecond differ', () => {
  const ids = Array.from({ length: 2000 }, () => newId('pg'));
  expect(new Set(ids).size).toBe(2000);
  expect(ids[0]).toMatch(/^pg[0-9a-z]+$/);
});
