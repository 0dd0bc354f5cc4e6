import { decodeAnsi } from './byte-text.ts';

/** What the web engine calls the code pages of Windows and DOS. */
const ENCODINGS: Readonly<Record<number, string>> = {
  866: 'ibm866',
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
  1200: 'utf-16le',
  1250: 'windows-1250',
  1251: 'windows-1251',
  1253: 'windows-1253',
  1254: 'windows-1254',
  1255: 'windows-1255',
  1256: 'windows-1256',
  1257: 'windows-1257',
  1258: 'windows-1258',
  10000: 'macintosh',
  65001: 'utf-8',
};

/** Text in a code page by its number; one that isn't known is read as Windows-1252. */
export function decodeCodePage(bytes: Uint8Array, page: number): string {
  const encoding = Object.hasOwn(ENCODINGS, page) ? ENCODINGS[page] : undefined;
  return encoding ? new TextDecoder(encoding).decode(bytes) : decodeAnsi(bytes);
}
