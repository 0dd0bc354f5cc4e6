import { expect, test } from 'vitest';
import { resolveTheme } from '../core/theme/resolve.ts';
import { spokenColor } from './theme-colors.ts';

test.each([
  ['@accent2', 'Accent 2'],
  ['@lt1-15', 'Background 1, Darker 15%'],
  ['@var+40', 'Accent 1, Lighter 40%'],
  ['#ff0000', 'Red'],
  ['#123456', '#123456'],
])('%s is called %s', (color, name) => expect(spokenColor(color, resolveTheme({ id: 'orvandel' }))).toBe(name));
