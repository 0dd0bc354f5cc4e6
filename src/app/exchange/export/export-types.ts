import type { Doc, Page } from '../../core/types/index.ts';
import type { ExportArea } from '../../render/page-svg.tsx';
import type { ExportOptions } from './export-options.ts';

export interface ExportType {
  id: string;
  name: string;
  desc: string;
  /** Without a dot. */
  ext: string;
  icon: string;
  group: 'Drawing' | 'Graphic' | 'Other';
}

/** What is to be written. */
export interface ExportJob {
  doc: Doc;
  /** The current page. */
  page: Page;
  /** All of that page, or the selected shapes. */
  area: ExportArea;
  options: ExportOptions;
}

export interface ExportWriter {
  /** The file; null when there is nothing to write, which the writer has told the user. */
  write(job: ExportJob): string | Uint8Array | null | Promise<string | Uint8Array | null>;
  /** The dialog that asks for options which are not there yet. It calls `exportAs` again with them. */
  asks?(options: ExportOptions): { dialog: string; props?: Record<string, unknown> } | undefined;
  /** Whether the file shows one page only, so that its name says which. */
  onePage?: boolean;
  /** The pages that the file shows without what lies beside them; none when it shows shapes by themselves. */
  shows?(job: ExportJob): readonly Page[];
  /** Sentences that tell the user what the file lacks. */
  notes?(job: ExportJob): Promise<readonly string[]>;
  /** What follows once the file is there. */
  saved?(path: string, job: ExportJob): void;
}

const type = (id: string, group: ExportType['group'], icon: string, name: string, desc: string, ext = id) => ({
  id,
  name,
  desc,
  ext,
  icon,
  group,
});

/** The types of file that drawings are exported as, in the order in which they are offered. */
export const EXPORT_TYPES: readonly ExportType[] = [
  type('orvandel', 'Drawing', 'file', 'Orvandel Drawing', 'Keeps everything exactly as you made it.'),
  type('vsdx', 'Drawing', 'fileImage', 'Visio Drawing', 'Opens in Microsoft Visio 2013 and later.'),
  type('vstx', 'Drawing', 'fileImage', 'Visio Template', 'Start new Visio drawings from this one.'),
  type('vssx', 'Drawing', 'bookCopy', 'Visio Stencil', "The Document Stencil's shapes, for Visio and Orvandel."),
  type(
    'dxf',
    'Drawing',
    'cad',
    'AutoCAD Interchange (DXF)',
    "Lines, shapes and text for CAD programs, in the page's drawing units.",
  ),
  type(
    'svg',
    'Graphic',
    'fileType',
    'Scalable Vector Graphics (SVG)',
    'Crisp at any size, for the web and design programs. Links and shape data come along.',
  ),
  type(
    'svgz',
    'Graphic',
    'fileType',
    'Scalable Vector Graphics - Compressed (SVGZ)',
    'The same as SVG, compressed to a smaller file.',
  ),
  type(
    'emf',
    'Graphic',
    'fileType',
    'Enhanced Metafile (EMF)',
    'A scalable picture for Office and older Windows programs.',
  ),
  type('gif', 'Graphic', 'image', 'GIF Picture', 'An image for older web pages.'),
  type('jpg', 'Graphic', 'image', 'JPEG Picture', 'A smaller picture file, good for photos.'),
  type('png', 'Graphic', 'image', 'PNG Picture', 'The current page as a high-quality picture.'),
  type('tiff', 'Graphic', 'image', 'TIFF Picture', 'An uncompressed picture for print and archiving.', 'tif'),
  type('bmp', 'Graphic', 'image', 'Windows Bitmap', 'An uncompressed picture.'),
  type('pdf', 'Other', 'fileDown', 'PDF', 'For sharing and printing. Every page, with real text.'),
  type('html', 'Other', 'globe', 'Web Page', 'One HTML file with every page, page tabs and shape data.'),
];

/** What a file shows that holds the current page, or the selected shapes. */
export const currentPage = ({ page, area }: ExportJob): readonly Page[] => (area.ids ? [] : [page]);

/** Writers by the id of their type. The drawing's own formats need none: they are saved. */
const writers = new Map<string, ExportWriter>();

/** Offers a type of the list above. */
export function registerExport(id: string, writer: ExportWriter): void {
  writers.set(id, writer);
}

export const exportWriter = (id: string): ExportWriter | undefined => writers.get(id);

export const isSaved = (id: string): id is 'orvandel' | 'vsdx' => id === 'orvandel' || id === 'vsdx';

/** Whether files of a type can be made. */
export const canExport = (id: string): boolean => isSaved(id) || writers.has(id);
