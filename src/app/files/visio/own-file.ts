import { readZip, textOfBytes } from '../../lib/zip.ts';
import { PRIVATE_ROWS } from './private-rows.ts';

const DOCUMENT = 'visio/document.xml';

/** Whether the program itself wrote a Visio package, so that nothing is lost when it is written again. */
export function isOwnVisio(bytes: Uint8Array): boolean {
  try {
    const part = readZip(bytes, path => path === DOCUMENT)[DOCUMENT];
    return part !== undefined && textOfBytes(part).includes(`N='${PRIVATE_ROWS.doc}'`);
  } catch {
    return false;
  }
}
