import { decodeCodePage } from '../../lib/code-page.ts';

const BINARY = 'AutoCAD Binary DXF';
/** Bytes among which the header names the code page. */
const HEADER = 0x10000;

const latin1 = (bytes: Uint8Array): string => {
  let text = '';
  for (let at = 0; at < bytes.length; at += 0x2000) text += String.fromCharCode(...bytes.subarray(at, at + 0x2000));
  return text;
};

export const isBinaryDxf = (bytes: Uint8Array): boolean => latin1(bytes.subarray(0, 22)).startsWith(BINARY);

/** The text of a DXF file: UTF-8, or for older files the code page that their header names. */
export function dxfText(bytes: Uint8Array): string {
  if (isBinaryDxf(bytes)) {
    throw new Error('This is a binary DXF file. Save it from your CAD program as an ASCII DXF and open that.');
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return decodeCodePage(bytes, codePage(bytes));
  }
}

/** Code pages that headers name by a standard and not by a number. */
const BY_STANDARD: Readonly<Record<string, number>> = { GB2312: 936, BIG5: 950, KSC5601: 949, 'MAC-ROMAN': 10000 };

function codePage(bytes: Uint8Array): number {
  const [, name = ''] = /\$DWGCODEPAGE\s+3\s+(\S+)/i.exec(latin1(bytes.subarray(0, HEADER))) ?? [];
  return BY_STANDARD[name.toUpperCase()] ?? Number(/^(?:ANSI_|DOS)(\d+)$/i.exec(name)?.[1]);
}
