const PASSED_ON = new Set(['to', 'cc', 'bcc', 'subject', 'body']);

/** Signs that would end a part of the address, or a word of the command that starts a mail program. */
const encoded = (text: string) =>
  text.replace(/[\s"#&<>?\\^`{|}]/g, sign => `%${sign.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')}`);

function nameOf(field: string): string {
  const name = field.slice(0, Math.max(0, field.indexOf('=')));
  try {
    return decodeURIComponent(name).toLowerCase();
  } catch {
    return '';
  }
}

/**
 * A mail link with its recipients, subject and text, and nothing else: some mail programs attach the files that a link
 * names. Any other address stays as it is.
 */
export function mailLink(address: string): string {
  const [, to, fields = ''] = /^\s*mailto:([^?]*)(?:\?(.*))?$/is.exec(address) ?? [];
  if (to === undefined) return address;
  const kept = fields.split('&').filter(field => PASSED_ON.has(nameOf(field)));
  return `mailto:${encoded(to)}${kept.length > 0 ? `?${kept.map(encoded).join('&')}` : ''}`;
}
