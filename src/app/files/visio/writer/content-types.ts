/*
 * Builds the content types part of a package from the paths of its other parts. Media and general
 * extensions become Default entries, while known parts get an Override of their own by matching
 * their path against a table. Only the type of the main document depends on the kind of package.
 */
import { CONTENT_TYPES_NS } from '../../../lib/namespaces.ts';
import { PACKAGE_DECLARATION } from './namespaces.ts';
import { attributes } from './sheet.ts';

const visio = (name: string) => `application/vnd.ms-visio.${name}+xml`;
const office = (name: string) => `application/vnd.openxmlformats-${name}+xml`;

export type PackageKind = 'drawing' | 'template' | 'stencil';

/** Types of parts by their path, in the order in which they are named. */
const PART_TYPES: [path: RegExp, type: (kind: PackageKind) => string][] = [
  [/^visio\/document\.xml$/, kind => visio(`${kind}.main`)],
  [/^visio\/masters\/masters\.xml$/, () => visio('masters')],
  [/^visio\/masters\/master\d+\.xml$/, () => visio('master')],
  [/^visio\/pages\/pages\.xml$/, () => visio('pages')],
  [/^visio\/pages\/page\d+\.xml$/, () => visio('page')],
  [/^visio\/windows\.xml$/, () => visio('windows')],
  [/^visio\/theme\/theme\d+\.xml$/, () => office('officedocument.theme')],
  [/^visio\/comments\.xml$/, () => visio('comments')],
  [/^visio\/data\/connections\.xml$/, () => visio('connections')],
  [/^visio\/data\/recordsets\.xml$/, () => visio('recordsets')],
  [/^visio\/data\/recordset\d+\.xml$/, () => visio('recordset')],
  [/^docProps\/core\.xml$/, () => office('package.core-properties')],
  [/^docProps\/app\.xml$/, () => office('officedocument.extended-properties')],
];

/**
 * Types by extension; one that isn't listed falls back to "image/" and the extension, so "tiff"
 * gives "image/tiff".
 */
const MEDIA: Record<string, string> = {
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  emf: 'image/x-emf',
  wmf: 'image/x-wmf',
  png: 'image/png',
  dxf: 'image/vnd.dxf',
};

/** The part that says what every other one is. */
export function contentTypesPart(paths: readonly string[], kind: PackageKind): string {
  // "visio/media/image1.png" yields "png". Paths outside the media folder yield an empty list,
  // which flatMap drops, and the set keeps one Default for each extension however many pictures
  // share it.
  const extensions = new Set(paths.flatMap(path => /^visio\/media\/.*\.(\w+)$/.exec(path)?.[1] ?? []));
  const defaults = [
    ['rels', office('package.relationships')],
    ['xml', 'application/xml'],
    ...[...extensions].map(extension => [extension, MEDIA[extension] ?? `image/${extension}`]),
  ].map(([Extension, ContentType]) => `<Default${attributes({ Extension, ContentType })}/>`);
  // The table is the outer loop, so overrides come in its order, and parts of one type in the
  // order of `paths`. A path that no pattern matches gets no Override and is left to the Default
  // of its extension.
  const overrides = PART_TYPES.flatMap(([pattern, type]) =>
    paths
      .filter(path => pattern.test(path))
      .map(path => `<Override${attributes({ PartName: `/${path}`, ContentType: type(kind) })}/>`),
  );
  return `${PACKAGE_DECLARATION}<Types xmlns='${CONTENT_TYPES_NS}'>${defaults.join('')}${overrides.join('')}</Types>`;
}
