import { xmlCharacters } from './xml.ts';

/** What readers of XML ask of a node; those of the DOM answer alike. */
export interface XmlNode {
  readonly nodeType: number;
  readonly nodeValue: string | null;
}

export interface XmlElement extends XmlNode {
  readonly localName: string;
  readonly children: Iterable<XmlElement>;
  readonly childNodes: Iterable<XmlNode>;
  readonly textContent: string | null;
  getAttribute(name: string): string | null;
  getAttributeNS(space: string, name: string): string | null;
}

const [ELEMENT, TEXT] = [1, 3];

/** What all elements of a text share: each with lists of its own would take most of the time. */
interface Shared {
  /** Names of attributes, each with its value behind it. */
  attributes: string[];
  /** The namespaces that the root declares, by their prefixes. */
  spaces: Map<string, string>;
}

const NONE: readonly never[] = [];

class PlainElement implements XmlElement {
  readonly nodeType = ELEMENT;
  readonly nodeValue = null;
  children: readonly PlainElement[] = NONE;
  childNodes: readonly XmlNode[] = NONE;

  constructor(
    readonly name: string,
    private readonly shared: Shared,
    /** Where its attributes begin and end. */
    private readonly from: number,
    private readonly to: number,
  ) {}

  get localName(): string {
    return this.name.slice(this.name.indexOf(':') + 1);
  }

  get textContent(): string {
    return this.childNodes.map(node => (node instanceof PlainElement ? node.textContent : node.nodeValue)).join('');
  }

  getAttribute(name: string): string | null {
    const { attributes } = this.shared;
    for (let i = this.from; i < this.to; i += 2) if (attributes[i] === name) return attributes[i + 1]!;
    return null;
  }

  getAttributeNS(space: string, name: string): string | null {
    for (const [prefix, its] of this.shared.spaces) {
      const value = its === space ? this.getAttribute(`${prefix}:${name}`) : null;
      if (value !== null) return value;
    }
    return null;
  }
}

const ENTITIES = new Map(Object.entries({ amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }));
const DECLARATION = /^<\?xml [^<>?]*\?>/;
const NAME = /[A-Za-z_][\w.-]*(?::[A-Za-z_][\w.-]*)?/y;
const [TAB, LINE_FEED, SPACE, QUOTE, AMPERSAND, APOSTROPHE, SLASH, LESS, EQUALS, MORE] = [
  9, 10, 32, 34, 38, 39, 47, 60, 61, 62,
];

/** Elements within each other; readers that go down step by step would fail at many more, which the browser refuses. */
const DEEPEST = 1000;

/** The text holds what only the browser's own reader can judge. */
class NotPlain extends Error {}

/**
 * Reads XML as programs write it, several times as fast as the browser. Gives nothing for a text that is not well formed or
 * holds anything unusual, such as comments or a document type: `parseXml` then knows what it is.
 */
export function plainXml(text: string): XmlElement | undefined {
  if (text.includes('<!') || text.includes(']]>') || xmlCharacters(text) !== text) return undefined;
  try {
    return new Reader(text.replace(/\r\n?/g, '\n')).root();
  } catch (error) {
    if (error instanceof NotPlain) return undefined;
    throw error;
  }
}

class Reader {
  private at: number;
  private readonly shared: Shared = { attributes: [], spaces: new Map() };
  private readonly prefixes = new Set<string>();

  constructor(private readonly text: string) {
    this.at = DECLARATION.exec(text)?.[0].length ?? 0;
  }

  root(): PlainElement {
    /** The elements that are open, and the nodes in them that wait for their ends. */
    const open: { element: PlainElement; start: number }[] = [];
    const nodes: XmlNode[] = [];
    for (;;) {
      const words = this.upToTag();
      if (words && open.length > 0) nodes.push({ nodeType: TEXT, nodeValue: words });
      else if (/[^ \t\n]/.test(words)) throw new NotPlain();
      if (this.at === this.text.length) break;
      this.at++;
      if (this.takes(SLASH)) {
        const ended = open.pop();
        if (!ended || this.name() !== ended.element.name) throw new NotPlain();
        this.skipSpaces();
        ended.element.childNodes = nodes.splice(ended.start);
        ended.element.children = ended.element.childNodes.filter(node => node instanceof PlainElement);
      } else {
        if (open.length === 0 && nodes.length > 0) throw new NotPlain();
        const element = this.element(nodes.length === 0);
        nodes.push(element);
        if (!this.takes(SLASH)) open.push({ element, start: nodes.length });
        if (open.length > DEEPEST) throw new NotPlain();
      }
      if (!this.takes(MORE)) throw new NotPlain();
    }
    const [root] = nodes;
    const isDeclared = [...this.prefixes].every(prefix => prefix === 'xml' || this.shared.spaces.has(prefix));
    if (!(root instanceof PlainElement) || open.length > 0 || !isDeclared) throw new NotPlain();
    return root;
  }

  private upToTag(): string {
    const { text, at } = this;
    const tag = text.indexOf('<', at);
    this.at = tag < 0 ? text.length : tag;
    return tag === at ? '' : copied(decoded(text.slice(at, this.at)));
  }

  /** An element up to the end of its first tag. */
  private element(isRoot: boolean): PlainElement {
    const name = this.name();
    const { attributes, spaces } = this.shared;
    const from = attributes.length;
    while (this.skipSpaces() && !this.isTagEnd()) {
      const key = this.name();
      if (!this.takes(EQUALS)) throw new NotPlain();
      const value = this.value();
      if (!/^xmlns(:|$)/.test(key)) {
        for (let i = from; i < attributes.length; i += 2) if (attributes[i] === key) throw new NotPlain();
        attributes.push(key, value);
      } else if (isRoot) spaces.set(key.slice(6), value);
      else throw new NotPlain();
    }
    return new PlainElement(name, this.shared, from, attributes.length);
  }

  private isTagEnd(): boolean {
    const code = this.text.charCodeAt(this.at);
    return code === SLASH || code === MORE;
  }

  private name(): string {
    const { text, at } = this;
    NAME.lastIndex = at;
    if (!NAME.test(text)) throw new NotPlain();
    this.at = NAME.lastIndex;
    const name = text.slice(at, this.at);
    const colon = name.indexOf(':');
    if (colon > 0 && !name.startsWith('xmlns:')) this.prefixes.add(name.slice(0, colon));
    return name;
  }

  /** Of an attribute, between its quotes. */
  private value(): string {
    const { text } = this;
    const quote = text.charCodeAt(this.at);
    if (quote !== QUOTE && quote !== APOSTROPHE) throw new NotPlain();
    const start = this.at + 1;
    let isPlain = true;
    let at = start;
    for (let code = text.charCodeAt(at); code !== quote; code = text.charCodeAt(++at)) {
      if (code === LESS || at >= text.length) throw new NotPlain();
      if (code === AMPERSAND || code < SPACE) isPlain = false;
    }
    this.at = at + 1;
    const value = text.slice(start, at);
    return copied(isPlain ? value : decoded(value.replace(/[\t\n]/g, ' ')));
  }

  private takes(code: number): boolean {
    if (this.text.charCodeAt(this.at) !== code) return false;
    this.at++;
    return true;
  }

  /** Whether there were any. */
  private skipSpaces(): boolean {
    const { text, at } = this;
    for (let code = text.charCodeAt(at); code === SPACE || code === LINE_FEED || code === TAB; )
      code = text.charCodeAt(++this.at);
    return this.at > at;
  }
}

/** The same text by itself: a long piece of another keeps all of that in memory, for as long as a drawing uses it. */
const copied = (piece: string): string => (piece.length > 12 ? ` ${piece}`.slice(1) : piece);

function decoded(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:#x([\da-fA-F]{1,6});|#(\d{1,7});|(\w+);)?/g, (_, hex, decimal, name) => {
    const found = name ? ENTITIES.get(name) : character(hex ? Number.parseInt(hex, 16) : Number(decimal));
    if (!found) throw new NotPlain();
    return found;
  });
}

/** Nothing for one that XML can't hold. */
const character = (code: number): string => (code <= 0x10ffff ? xmlCharacters(String.fromCodePoint(code)) : '');
