const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function decoded(text: string): string {
  if (!text.includes('&')) return text;
  return text.replace(/&(?:#x([0-9a-f]+)|#(\d+)|(\w+));/gi, (found, hex, decimal, name) => {
    if (name) return ENTITIES[name] ?? found;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    return code <= 0x10ffff ? String.fromCodePoint(code) : found;
  });
}

const SPACE = 32;
const QUOTE = 34;
const APOSTROPHE = 39;
const SLASH = 47;
const COLON = 58;
const EQUALS = 61;
const END = 62;

/**
 * Goes through the elements of an XML text from tag to tag, without a tree of them: the only way in which a sheet of
 * millions of cells is read in a second. Meant for what programs write: it trusts that the text is well formed.
 */
export class XmlScan {
  /** The local name of the tag where the scan stands. */
  name = '';
  /** It ends an element, or is one without content. */
  closes = false;
  opens = false;
  private nameEnd = 0;
  private end = 0;

  constructor(private readonly text: string) {}

  /** Goes to the next tag; false behind the last one. */
  next(): boolean {
    const { text } = this;
    for (;;) {
      const tag = text.indexOf('<', this.end);
      if (tag < 0) return false;
      const first = text.charCodeAt(tag + 1);
      if (first === 33 || first === 63) {
        this.end = this.behindOther(tag);
        continue;
      }
      this.readTag(first === SLASH ? tag + 2 : tag + 1);
      this.opens = first !== SLASH;
      this.closes = !this.opens || text.charCodeAt(this.end - 2) === SLASH;
      return true;
    }
  }

  private readTag(from: number): void {
    const { text } = this;
    let start = from;
    let at = from;
    for (let code = text.charCodeAt(at); code > SPACE && code !== SLASH && code !== END; code = text.charCodeAt(++at))
      if (code === COLON) start = at + 1;
    this.name = text.slice(start, at);
    this.nameEnd = at;
    for (let code = text.charCodeAt(at); code !== END; code = text.charCodeAt(++at)) {
      if (code === QUOTE) at = text.indexOf('"', at + 1);
      else if (code === APOSTROPHE) at = text.indexOf("'", at + 1);
      if (at < 0 || at >= text.length) {
        at = text.length;
        break;
      }
    }
    this.end = at + 1;
  }

  /** The place behind a comment, a CDATA section, an instruction or a declaration. */
  private behindOther(tag: number): number {
    const { text } = this;
    const closing = text.startsWith('<!--', tag)
      ? '-->'
      : text.startsWith('<![CDATA[', tag)
        ? ']]>'
        : text[tag + 1] === '?'
          ? '?>'
          : '>';
    const at = text.indexOf(closing, tag + 2);
    return at < 0 ? text.length : at + closing.length;
  }

  /** An attribute of this tag by its local name. */
  attribute(name: string): string | undefined {
    const { text } = this;
    for (let at = this.nameEnd; ; ) {
      while (text.charCodeAt(at) <= SPACE) at++;
      let start = at;
      let code = text.charCodeAt(at);
      if (code === SLASH || code === END || at >= text.length) return undefined;
      for (; code > SPACE && code !== EQUALS && code !== END; code = text.charCodeAt(++at))
        if (code === COLON) start = at + 1;
      const length = at - start;
      while (code <= SPACE || code === EQUALS) code = text.charCodeAt(++at);
      const close = text.indexOf(code === APOSTROPHE ? "'" : '"', at + 1);
      if (close < 0) return undefined;
      if (length === name.length && text.startsWith(name, start)) return decoded(text.slice(at + 1, close));
      at = close + 1;
    }
  }

  /** The text between this tag and the next, which it doesn't go to. */
  get textBehind(): string {
    const { text } = this;
    let found = '';
    for (let from = this.end; ; ) {
      const tag = text.indexOf('<', from);
      found += decoded(text.slice(from, tag < 0 ? undefined : tag));
      if (tag < 0) return found;
      const next = text.charCodeAt(tag + 1);
      if (next !== 33 && next !== 63) return found;
      from = this.behindOther(tag);
      if (text.startsWith('<![CDATA[', tag)) found += text.slice(tag + 9, from - 3);
    }
  }
}
