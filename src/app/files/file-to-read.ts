import { decodeText } from '../lib/decode-text.ts';
import { base, extOf } from '../lib/file-name.ts';
import { XML_START } from '../lib/pictures/picture-type.ts';
import { xmlRootName } from '../lib/xml-root.ts';
import { readZip } from '../lib/zip.ts';

/** A file, with what tells its kind; that is looked for only when a reader asks. */
export interface FileToRead {
  bytes: Uint8Array;
  path: string;
  /** The file's name without folders. */
  name: string;
  /** In lower case, without the dot. */
  ext: string;
  /** What it begins with, as text. */
  readonly start: string;
  /** The name of its root element without prefix; empty when it is no XML. */
  readonly root: string;
  /** The paths in it; none when it is no ZIP package, or one with a damaged directory. */
  readonly parts: ReadonlySet<string>;
}

export function fileToRead(bytes: Uint8Array, path: string): FileToRead {
  let start: string | undefined;
  let parts: ReadonlySet<string> | undefined;
  return {
    bytes,
    path,
    name: base(path),
    ext: extOf(path),
    get start() {
      start ??= decodeText(bytes.subarray(0, XML_START));
      return start;
    },
    get root() {
      return xmlRootName(this.start);
    },
    get parts() {
      parts ??= pathsIn(bytes);
      return parts;
    },
  };
}

function pathsIn(bytes: Uint8Array): ReadonlySet<string> {
  const paths = new Set<string>();
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) return paths;
  try {
    readZip(bytes, path => {
      paths.add(path);
      return false;
    });
  } catch {
    return new Set();
  }
  return paths;
}
