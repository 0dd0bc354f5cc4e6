import { readZip, textOfBytes } from '../../lib/zip.ts';
import { PRIVATE_ROWS } from './private-rows.ts';

const DOCUMENT = 'visio/document.xml';

/** The program packs this part last; others, which keep its rows when they save the drawing, pack it first. */
const TYPES = '[Content_Types].xml';

/** Whether the program itself wrote a Visio package, so that nothing is lost when it is written again. */
export function isOwnVisio(bytes: Uint8Array): boolean {
  try {
    const paths = new Set<string>();
    const part = readZip(bytes, path => {
      paths.add(path);
      return path === DOCUMENT;
    })[DOCUMENT];
    const isOwn = part !== undefined && textOfBytes(part).includes(`N='${PRIVATE_ROWS.doc}'`);
    return isOwn && [...paths].at(-1) === TYPES;
  } catch {
    return false;
  }
}
