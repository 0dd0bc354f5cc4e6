import type { Doc, Page } from '../types/index.ts';

/** A page that belongs to no document, to put shapes on for a moment. */
export const emptyPage = (): Page => ({
  id: '',
  name: '',
  bg: false,
  w: 1,
  h: 1,
  units: 'in',
  print: { paper: 'Letter', w: 8.5, h: 11, landscape: false },
  autoSize: false,
  shapes: {},
  root: [],
  layers: [],
  guides: [],
  layout: {},
  comments: [],
});

/** A document of nothing but a page. */
export const pageDoc = (page: Page): Doc => ({
  v: 1,
  id: '',
  props: {},
  theme: { id: 'orvandel', variant: 0 },
  pages: [page],
  masters: {},
  assets: {},
  recordsets: [],
  dataGraphics: {},
  nextId: 1,
  units: 'us',
  stencils: [],
  solutions: [],
});
