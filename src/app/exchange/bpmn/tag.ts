import { xmlEscape } from '../../lib/xml.ts';

type Attributes = Readonly<Record<string, string | number | false | undefined>>;

/** An element; attributes without a value are left out. Its parts stand in lines of their own, a text stands in it. */
export function tag(name: string, attributes: Attributes, content?: string | readonly string[]): string {
  const list = Object.entries(attributes).flatMap(([key, value]) =>
    value === undefined || value === false ? [] : ` ${key}="${xmlEscape(String(value))}"`,
  );
  const start = `<${name}${list.join('')}`;
  if (!content?.length) return `${start}/>`;
  if (typeof content === 'string') return `${start}>${xmlEscape(content)}</${name}>`;
  return `${start}>\n${content.join('\n').replace(/^/gm, '  ')}\n</${name}>`;
}
