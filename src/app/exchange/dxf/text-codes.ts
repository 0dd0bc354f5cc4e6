import { COLUMN_END } from './columns.ts';

const hexChar = (_: string, digits: string) => String.fromCharCode(Number.parseInt(digits, 16));

/** A text with its letters in place of the codes "\U+XXXX", as names of layers have them, too. */
export const unescaped = (text: string): string =>
  text.includes('\\U+') ? text.replace(/\\U\+([0-9a-f]{4})/gi, hexChar) : text;

/** A text in which only ASCII is left; line breaks and other controls, which would end it, become blanks. */
export const escaped = (text: string): string =>
  text
    .replace(/\p{Cc}/gu, ' ')
    .replace(/[^ -~]/g, char => `\\U+${char.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`);

const SIGNS: Readonly<Record<string, string>> = {
  c: '\u2300',
  d: '\u00b0',
  p: '\u00b1',
  u: '',
  o: '',
  k: '',
  '%': '%',
};

/** The text that a single line shows. */
export const cadText = (text: string): string =>
  unescaped(
    text.includes('%%')
      ? text.replace(/%%(?:([cdpuok%])|(\d{3}))/gi, (_, sign?: string, code?: string) =>
          sign === undefined ? String.fromCharCode(Number(code)) : SIGNS[sign.toLowerCase()]!,
        )
      : text,
  );

/** The text that several lines show, without their formats. */
export function mtextPlain(text: string): string {
  let plain = '';
  for (let at = 0; at < text.length; at++) {
    const char = text[at]!;
    if (char === '{' || char === '}') continue;
    if (char !== '\\') {
      plain += char;
      continue;
    }
    const code = text[++at];
    if (code === undefined) break;
    const end = text.indexOf(';', at);
    const upTo = end < 0 ? text.length : end;
    if (code === 'N') plain += `${COLUMN_END}\n`;
    else if (code === 'P' || code === 'X') plain += '\n';
    else if (code === '~') plain += ' ';
    else if (code === 'U' && text[at + 1] === '+') {
      const digits = text.slice(at + 2, at + 6);
      plain += /^[0-9a-f]{4}$/i.test(digits) ? hexChar('', digits) : '?';
      at += 5;
    } else if (code === 'S') {
      plain += text.slice(at + 1, upTo).replace(/[#^]/, '/');
      at = upTo;
    } else if ('ACcFfHQTWpa'.includes(code)) at = upTo;
    else if (!'LlOoKkn'.includes(code)) plain += code;
  }
  return cadText(plain).replaceAll('\u00a0', ' ');
}
