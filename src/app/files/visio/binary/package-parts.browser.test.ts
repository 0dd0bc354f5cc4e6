/*
 * Gives a sample drawing awkward texts, writes it as package parts, and puts all of them through
 * an XML parser. The control character and the lone surrogate must be gone afterwards, while
 * quotes, markup characters and the newline survive.
 */
import { expect, it } from 'vitest';
import { VISIO_NS } from '../../../lib/namespaces.ts';
import { parseXml } from '../../../lib/xml.ts';
import { readVsdModel } from './model-reader.ts';
import { vsdxPartsFromModel } from './package-parts.ts';
import { sampleDrawing } from './testing/sample-drawing.ts';

it('writes parts that can be read, whatever their texts hold', () => {
  const model = readVsdModel(sampleDrawing());
  const odd = `\u0001 '"<&>\ud800\n`;
  model.pages[0]!.name = odd;
  model.props = { title: odd, company: odd };
  model.fonts.set(9, odd);
  const parts = Object.entries(vsdxPartsFromModel(model)).map(
    ([path, bytes]) => [path, parseXml(new TextDecoder().decode(bytes))] as const,
  );
  const part = (path: string) => parts.find(([name]) => name === path)![1];
  // An XML parser turns a raw newline in an attribute into a space, so this needs it written as a
  // character reference.
  expect(part('visio/pages/pages.xml').querySelector('Page')!.getAttribute('Name')).toBe(` '"<&>\n`);
  expect(part('docProps/core.xml').documentElement.textContent).toBe(` '"<&>\n`);
  const text = part('visio/pages/page1.xml').getElementsByTagNameNS(VISIO_NS, 'Text')[1]!;
  expect(text.textContent).toBe('one\ntwo');
});
