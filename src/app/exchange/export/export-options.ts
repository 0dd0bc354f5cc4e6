/** How a picture is made of a page, or of the selected shapes. */
export interface PictureOptions {
  /** Pixels per inch, 192 when absent. */
  dpi?: number;
  /** The picture's size in pixels before it is turned; absent when it follows from `dpi`. */
  w?: number;
  h?: number;
  /** Absent for the page's colour, null for none, which only PNG can show. */
  background?: string | null;
  /** Of a JPEG, from 0.1 to 1. */
  quality?: number;
  /** Degrees clockwise. */
  rotate?: 0 | 90 | 180 | 270;
  flipH?: boolean;
  flipV?: boolean;
}

export interface PdfOptions {
  /** All when absent. */
  pages?: 'all' | 'current' | 'range';
  /** The range, counted from 1 over the foreground pages. */
  from?: number;
  to?: number;
  /** Only these shapes. */
  ids?: readonly string[];
  noBackground?: boolean;
  /** Title, author, subject and keywords of the drawing; links; a bookmark for each page. All there unless false. */
  props?: boolean;
  links?: boolean;
  bookmarks?: boolean;
  /** Black and white. */
  gray?: boolean;
  /** Each page is fitted to one sheet of the paper that it is set up for; else it has a sheet of its own size. */
  fit?: boolean;
}

export interface WebOptions {
  /** The pages, counted from 1 over the foreground pages; all when absent. */
  from?: number;
  to?: number;
  /** Parts of the panel beside the page, there unless false: shape data, pages, search, pan and zoom. */
  details?: boolean;
  goTo?: boolean;
  search?: boolean;
  panZoom?: boolean;
  title?: string;
  /** Opens the page in the browser once it is saved. */
  open?: boolean;
}

export interface ExportOptions {
  /** False asks for no options. */
  ask?: boolean;
  /** Only the selected shapes. */
  selection?: boolean;
  /** Pixels per inch of a picture without options of its own. */
  dpi?: number;
  pdf?: PdfOptions;
  web?: WebOptions;
  pic?: PictureOptions;
}
