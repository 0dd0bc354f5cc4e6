/*
 * Checks mailLink against a table of addresses; where a row gives undefined as the link, the
 * default parameter expects the address back as it was.
 */
import { expect, test } from 'vitest';
import { mailLink } from './mail-link.ts';

test.each([
  ['mailto:a@b.c,d@e.f?cc=g@h.i&subject=Plan%20B&body=1%0A2', undefined],
  ['https://a.b/?attach=1', undefined],
  ['MAILTO:a@b.c?Subject=S&attach=/etc/passwd&%61ttachment=x&amp;attach=y', 'mailto:a@b.c?Subject=S'],
  ['mailto:a@b.c?attach=/etc/passwd', 'mailto:a@b.c'],
  ['mailto:a@b.c" /a "C:\\x?subject=s?attach=y', 'mailto:a@b.c%22%20/a%20%22C:%5Cx?subject=s%3Fattach=y'],
])('%s', (address, link = address) => {
  expect(mailLink(address)).toBe(link);
});
