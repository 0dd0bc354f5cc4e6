/*
 * Dresses the editor's real index page in kept looks and reads the markup back, then holds the
 * usual colours against the theme's stylesheet.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { dressed, lookOf } from './first-look.ts';

const source = (path: string) => readFileSync(join(import.meta.dirname, '..', 'src', path), 'utf8');

test('the page begins in the colours that windows had last, and takes in nothing else', () => {
  const page = { type: 'text/html', body: Buffer.from(source('index.html')).toString('base64') };
  const textOf = (look: unknown) => Buffer.from(dressed(page, lookOf(look)).body, 'base64').toString();
  const dark = textOf({ theme: 'dark', window: '#33363d', titleBar: '#25272c' });
  expect(dark).toContain('<html data-theme="dark" ');
  expect(dark).toContain('<meta name="theme-color" content="#25272c"');
  const usual = textOf(undefined);
  // One bad value drops the whole look, so even the good colours give way to the usual ones.
  expect(textOf({ theme: 'x"><script>', window: '#33363d', titleBar: '#25272c' })).toBe(usual);
  // As the theme itself has them.
  const [colorful = ''] = source('app/ui/theme.css').split("[data-theme='white']");
  // Fails when the stylesheet and the colours in the code drift apart.
  expect(colorful).toContain(`--title-bar: ${lookOf(undefined).titleBar};`);
  expect(colorful).toContain(`--window: ${lookOf(undefined).window};`);
});
