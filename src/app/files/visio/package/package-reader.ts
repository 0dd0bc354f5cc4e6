import { decodeText } from '../../../lib/decode-text.ts';
import { partPath } from '../../../lib/part-path.ts';
import { plainXml, type XmlElement } from '../../../lib/plain-xml.ts';
import { parseXml } from '../../../lib/xml.ts';
import type { ZipFiles } from '../../../lib/zip.ts';
import { childElements } from './raw-shape.ts';

export interface Relationship {
  /** Path of a part. */
  target: string;
  type: string;
}

export type Relationships = ReadonlyMap<string, Relationship>;

/** The parts of a package as what they hold. */
export interface PackageReader {
  files: ZipFiles;
  /** The root of a part; nothing when the part is missing or not well formed. */
  xml(path: string): Element | undefined;
  /** The same for a part that may be large and is read once. */
  contents(path: string): XmlElement | undefined;
  /** The relationships of a part, by id; those of the package for an empty path. */
  rels(path: string): Relationships;
}

export function packageReader(files: ZipFiles): PackageReader {
  const read = new Map<string, Element | undefined>();
  let spellings: ReadonlyMap<string, string> | undefined;
  /** The part as the package spells it. */
  const spelled = (path: string): string => {
    if (Object.hasOwn(files, path)) return path;
    spellings ??= new Map(Object.keys(files).map(name => [plainPath(name), name]));
    return spellings.get(plainPath(path)) ?? path;
  };
  const xml = (path: string) => {
    const name = spelled(path.replace(/^\//, ''));
    if (!read.has(name)) read.set(name, Object.hasOwn(files, name) ? rootOf(files[name]!) : undefined);
    return read.get(name);
  };
  const contents = (path: string) => {
    const name = spelled(path.replace(/^\//, ''));
    return Object.hasOwn(files, name) ? (plainXml(decodeText(files[name]!)) ?? xml(path)) : undefined;
  };
  const rels = (part: string): Relationships => {
    const path = part.replaceAll('\\', '/');
    const [folder, name] = [path.slice(0, path.lastIndexOf('/') + 1), path.slice(path.lastIndexOf('/') + 1)];
    const entries = childElements(xml(`${folder}_rels/${name}.rels`), 'Relationship');
    return new Map(
      entries.map(entry => {
        const target = spelled(partPath(folder, (entry.getAttribute('Target') ?? '').replaceAll('\\', '/')));
        return [entry.getAttribute('Id') ?? '', { target, type: entry.getAttribute('Type') ?? '' }];
      }),
    );
  };
  return { files, xml, contents, rels };
}

/** The name of a part as all its spellings have it: in capitals or not, with other slashes, with blanks as "%20". */
function plainPath(path: string): string {
  const plain = path.replaceAll('\\', '/').toLowerCase();
  try {
    return decodeURIComponent(plain);
  } catch {
    return plain;
  }
}

/** The part that a relationship of a type leads to; `type` is the last step of the type's name. */
export function relTarget(rels: Relationships, type: string): string | undefined {
  for (const rel of rels.values()) if (rel.type.endsWith(`/${type}`)) return rel.target;
  return undefined;
}

function rootOf(bytes: Uint8Array): Element | undefined {
  try {
    return parseXml(decodeText(bytes)).documentElement;
  } catch {
    return undefined;
  }
}
