/** What addresses lead to: by key the master, what it is called, its file extensions and its content types. */
const TABLE = {
  html: ['filecode', 'Web page', 'html htm xhtml php asp aspx jsp cfm shtml', /html/],
  script: ['filecode2', 'Script', 'js mjs', /javascript|ecmascript/],
  css: ['filetype', 'Style sheet', 'css', /text\/css/],
  image: ['fileimage', 'Image', 'png jpg jpeg gif svg webp ico bmp avif', /^image\//],
  video: ['filevideo', 'Video', 'mp4 webm mov avi mkv', /^video\//],
  audio: ['fileaudio', 'Audio', 'mp3 wav ogg m4a flac', /^audio\//],
  spreadsheet: ['filespreadsheet', 'Spreadsheet', 'xls xlsx csv ods', /spreadsheet|excel|csv/],
  document: [
    'filetext',
    'Document',
    'pdf doc docx txt rtf odt ppt pptx',
    /pdf|msword|wordprocessing|presentation|text\/plain|rtf/,
  ],
  archive: ['filearchive', 'Archive', 'zip rar 7z gz tar', /zip|compressed|x-tar|rar|7z/],
  other: ['filequestion', 'File', '', /^$/],
  mailto: ['mail', 'Email link', '', /^$/],
  external: ['externallink', 'Link to another site', '', /^$/],
} as const satisfies Record<string, readonly [master: string, label: string, extensions: string, types: RegExp]>;

export type NodeKind = keyof typeof TABLE;

/**
 * In the order of the table, which matters because both searches below take the first kind that
 * fits.
 */
const KINDS = Object.keys(TABLE) as NodeKind[];

export const masterOfKind = (kind: NodeKind): string => `sitemap.${TABLE[kind][0]}`;
export const kindLabel = (kind: NodeKind): string => TABLE[kind][1];

/** The kind that the last part of an address tells. */
export function kindOfAddress({ pathname }: URL): NodeKind {
  // Only a dot in the last part counts: "/a.b/c" and "/x/" have no extension and pass for web
  // pages, while "/photo.PNG" gives "png" and so an image.
  const extension = /\.([^./]*)$/.exec(pathname)?.[1]?.toLowerCase();
  if (extension === undefined) return 'html';
  // An unknown extension, or a dot with nothing after it, gives "other"; crawlSite may still
  // correct that by the content type.
  return KINDS.find(kind => TABLE[kind][2].split(' ').includes(extension) && extension !== '') ?? 'other';
}

/**
 * The html pattern is not anchored, so "text/html; charset=utf-8" fits too. Nothing is given for
 * an unknown type, and crawlSite then keeps the kind it had. An empty type would fit "other".
 */
export const kindOfType = (type: string): NodeKind | undefined => KINDS.find(kind => TABLE[kind][3].test(type));
