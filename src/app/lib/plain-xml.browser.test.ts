/*
 * Holds the quick XML reader against the browser's own. Texts that it accepts must give the same
 * tree as `parseXml`, compared through plain objects that `told` builds node by node. Texts that
 * it must not judge, broken or merely unusual, have to give undefined.
 */
import { expect, test } from 'vitest';
import { plainXml, type XmlElement, type XmlNode } from './plain-xml.ts';
import { parseXml } from './xml.ts';

/** All that readers can ask of a node. */
function told(node: XmlNode): unknown {
  if (node.nodeType !== 1) return node.nodeValue;
  const element = node as XmlElement;
  return {
    name: element.localName,
    text: element.textContent,
    children: Array.from(element.children, child => child.localName),
    attributes: ['N', 'V', 'xml:space', 'r:id', 'none'].map(name => element.getAttribute(name)),
    id: element.getAttributeNS('urn:r', 'id'),
    nodes: Array.from(element.childNodes, told),
  };
}

test('plain XML is read as the browser reads it', () => {
  // These cover line ends, both kinds of quotes, entities and spaces within tags. In an attribute,
  // a written tab or line break becomes a space, while `&#10;` stays a line break.
  for (const text of [
    "<?xml version='1.0' encoding='utf-8' ?>\r\n<a xmlns='urn:a' xmlns:r='urn:r' xml:space='preserve'><r:b r:id='1'/></a>\n",
    "<a><b N='x'  V=\"it's &lt;b&gt; &#65;&#x1F600;&amp;&#10;\tend\r\n\" /></a>",
    '<a> one <b>two</b >\r\n three &quot;&apos; <c></c>\u00a0ü</a>',
  ])
    expect(told(plainXml(text)!)).toEqual(told(parseXml(text).documentElement));
});

test('what is not well formed or unusual is left to the browser', () => {
  // Not all of these are broken: a comment or a namespace declared below the root is good XML, but
  // is still refused here.
  for (const text of [
    ...[
      '',
      'a',
      '<a>',
      '<a/><b/>',
      '<a/>b',
      'b<a/>',
      '<a></b>',
      '</a>',
      '<a',
      '<a b',
      '<a b=',
      '<a b="',
      '<a><b></a></b>',
    ],
    ...['<a N=1/>', '<a N/>', '<a N="1"V="2"/>', '<a N="1" N="2"/>', '<a N="<"/>', '< a/>', '<a / >', '<1/>', '<a:/>'],
    ...[
      '<a>&nope;</a>',
      '<a>&constructor;</a>',
      '<a>&#X41;</a>',
      '<a>&</a>',
      '<a>&#0;</a>',
      '<a>&#xd800;</a>',
      '<a>&#9999999;</a>',
      '<a>\u0001</a>',
      '<a>]]></a>',
    ],
    ...[
      '<r:a/>',
      '<a r:id="1"/>',
      '<a><b xmlns="urn:b"/></a>',
      '<!DOCTYPE a><a/>',
      '<a><!-- b --></a>',
      '<a><?b?></a>',
    ],
  ])
    expect(plainXml(text), text).toBeUndefined();
});
