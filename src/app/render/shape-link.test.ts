/*
 * Tries linkTarget on a table of links, each set as the one link of a small box. None is marked as
 * default, so defaultLink falls back to the first in the list. Rows pair the link's fields with
 * the expected href, undefined where the shape leads nowhere.
 */
import { expect, test } from 'vitest';
import { box, drawing } from '../core/testing/drawing.ts';
import type { Hyperlink } from '../core/types/index.ts';
import { linkTarget } from './shape-link.ts';

test.each<[Partial<Hyperlink>, string | undefined]>([
  [{ address: ' www.example.com/a b' }, 'https://www.example.com/a b'],
  [{ address: 'example.com/plans' }, 'https://example.com/plans'],
  [{ address: 'plan.pdf' }, 'plan.pdf'],
  [{ address: '10.1.10.10' }, 'http://10.1.10.10'],
  [{ address: '192.168.1.1/admin' }, 'http://192.168.1.1/admin'],
  [{ address: 'localhost:3000' }, 'http://localhost:3000'],
  [{ address: 'ber-sql-01:8443' }, 'https://ber-sql-01:8443'],
  [{ address: 'tel:112' }, 'tel:112'],
  [{ address: '1.2.300.4' }, '1.2.300.4'],
  [{ address: 'ann@example.com' }, 'mailto:ann@example.com'],
  [{ address: 'mailto:a@example.com' }, 'mailto:a@example.com'],
  [{ address: 'C:\\Plans\\Floor 1#.pdf' }, 'file:///C:/Plans/Floor%201%23.pdf'],
  [{ address: '\\\\server\\plans\\a.pdf' }, 'file://server/plans/a.pdf'],
  [{ address: '/home/ann/a.pdf' }, 'file:///home/ann/a.pdf'],
  [{ address: 'file:///home/ann/a.pdf' }, 'file:///home/ann/a.pdf'],
  [{ address: 'www.example.com', sub: 'Detail' }, '#detail'],
  [{ address: 'www.example.com', sub: 'Gone' }, 'https://www.example.com'],
  [{ address: 'C:\\Plans\\Site.vsdx', sub: 'Detail' }, 'file:///C:/Plans/Site.vsdx'],
  [{ address: 'site.vsdx', sub: 'Detail' }, 'site.vsdx'],
  [{ sub: 'Gone' }, undefined],
  [{ address: 'java\nscript:alert(1)' }, undefined],
])('%j leads to %s', (link, href) => {
  // The lookup knows the page "Detail" alone; "Gone" gives undefined, so the address is used
  // instead.
  const { shapes } = drawing({ a: box(1, 1, 1, 1, { links: [{ id: 'l', ...link }] }) }).pages[0]!;
  expect(linkTarget(shapes.a!, page => (page === 'Detail' ? '#detail' : undefined))?.href).toBe(href);
});
