/** Characters that XML 1.0 can't hold, lone surrogates included. */
const FORBIDDEN =
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to drop
  /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]|[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g;

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
  '\t': '&#9;',
  '\n': '&#10;',
  '\r': '&#13;',
};

/** What is left of a text in XML, which can't hold every character. */
export const xmlCharacters = (text: string): string => text.replace(FORBIDDEN, '');

/** Text for an XML attribute or element: what XML can't hold is dropped, line ends and tabs survive in attributes. */
export function xmlEscape(text: string): string {
  return xmlCharacters(text).replace(/[&<>"'\t\n\r]/g, found => ESCAPES[found]!);
}

/** Text between tags, where line feeds and tabs may stand as they are. */
export function xmlText(text: string): string {
  return xmlCharacters(text).replace(/[&<>\r]/g, found => ESCAPES[found]!);
}

/** Reads an XML document; throws the parser's message when it is not well formed. */
export function parseXml(text: string): Document {
  const parsed = new DOMParser().parseFromString(text, 'application/xml');
  const error = parsed.getElementsByTagName('parsererror')[0];
  if (error) {
    const reason = (error.querySelector('div') ?? error).textContent?.trim() || 'it is not well formed';
    throw new Error(`The XML can't be read: ${reason.split('\n')[0]}`);
  }
  return parsed;
}
