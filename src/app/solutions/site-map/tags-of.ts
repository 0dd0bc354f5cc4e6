/** A tag of a web page with the attributes that matter for links, and the text of those that hold nothing but text. */
export interface Tag {
  name: string;
  href?: string;
  src?: string;
  rel?: string;
  text?: string;
}

const NAME = /<([a-z][a-z0-9]*)/iy;
const ATTRIBUTE = /[\s/]*([^\s/>=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"']+)))?/y;
const KEPT = /^(?:href|src|rel)$/;
const HOLDS_TEXT = new Set(['script', 'style', 'title', 'textarea', 'iframe', 'xmp']);

/**
 * The tags of a web page in their order. It is read from end to end once and no tree is built: pages from the web may nest
 * their tags so deeply that a parser would not come to an end.
 */
export function* tagsOf(html: string): Iterable<Tag> {
  const match = (pattern: RegExp, at: number) => {
    pattern.lastIndex = at;
    return pattern.exec(html);
  };
  for (let at = html.indexOf('<'); at >= 0; at = html.indexOf('<', at)) {
    if (html.startsWith('<!--', at)) {
      const end = html.indexOf('-->', at + 4);
      if (end < 0) return;
      at = end + 3;
      continue;
    }
    const name = match(NAME, at)?.[1]?.toLowerCase();
    if (name === undefined) {
      at++;
      continue;
    }
    const tag: Tag = { name };
    at += name.length + 1;
    while (at < html.length && html[at] !== '>') {
      const found = match(ATTRIBUTE, at);
      const key = found?.[1]?.toLowerCase() ?? '';
      if (found && KEPT.test(key)) tag[key as 'href'] ??= found[2] ?? found[3] ?? found[4] ?? '';
      at += found?.[0].length || 1;
    }
    if (HOLDS_TEXT.has(name)) {
      const end = match(new RegExp(`</${name}`, 'gi'), at)?.index ?? html.length;
      tag.text = html.slice(at + 1, end);
      at = end;
    }
    yield tag;
  }
}
