import { parseXml } from '../../lib/xml.ts';

export interface OutlineLine {
  text: string;
  depth: number;
}

/** Reads indented text, a Markdown list or OPML. Throws when XML is broken. */
export function parseOutline(source: string): OutlineLine[] {
  const text = source.replace(/^\uFEFF/, '');
  const lines = /<opml[\s>]/.test(text) ? opmlLines(text) : textLines(text);
  return lines.filter(line => line.text.trim() !== '');
}

function opmlLines(text: string): OutlineLine[] {
  const lines: OutlineLine[] = [];
  const walk = (parent: Element, depth: number) => {
    for (const element of parent.children) {
      if (element.localName !== 'outline') continue;
      const name = ['text', 'title'].map(key => element.getAttribute(key)?.trim()).find(Boolean);
      if (name) lines.push({ text: name, depth });
      walk(element, name ? depth + 1 : depth);
    }
  };
  const body = parseXml(text).getElementsByTagName('body')[0];
  if (body) walk(body, 0);
  return lines;
}

/** A tab counts as this many blanks, and no step of the outline is wider. */
const TAB = 4;

/** What a line of Markdown says, without the marks for tasks, links and stress. */
const plainWords = (text: string): string =>
  text
    .replace(/^\[[ x]\]\s+/i, '')
    .replace(/!?\[([^\]]+)\]\([^()]*\)/g, '$1')
    .replace(/(\*\*|__|\x60)(?=\S)(.+?)(?<=\S)\1/g, '$2')
    .replace(/(?<![\w*])([*_])(?=\S)([^*_]+)(?<=\S)\1(?![\w*])/g, '$2');

function textLines(text: string): OutlineLine[] {
  const rows = text
    .split(/\r?\n/)
    .filter(line => line.trim() !== '')
    .map(line => {
      const lead = /^[ \t]*/.exec(line)![0];
      return { indent: [...lead].reduce((sum, char) => sum + (char === '\t' ? TAB : 1), 0), text: line.trim() };
    });
  const indents = rows.map(({ indent }) => indent).filter(Boolean);
  const unit = Math.min(TAB, ...indents);
  let heading = -1;
  return rows.map(({ indent, text }) => {
    const marked = /^(#+)\s+(.*)$/.exec(text);
    if (marked) {
      heading = marked[1]!.length - 1;
      return { text: plainWords(marked[2]!), depth: heading };
    }
    const item = text.replace(/^(?:[-*+]|\d+[.)])(?:\s+|$)/, '');
    return { text: plainWords(item), depth: heading + 1 + Math.round(indent / unit) };
  });
}
