import { newId } from '../../lib/ids.ts';
import { usualPaper } from '../../lib/region.ts';
import { withFields } from '../fields.ts';
import type { Doc, Layer, Page, PrintSetup } from '../types/index.ts';
import { PAPER } from './paper.ts';

export interface NewDocOptions {
  theme?: string;
  units?: 'us' | 'metric';
  template?: string;
  landscape?: boolean;
  pageW?: number;
  pageH?: number;
}

/** A document with one page. */
export function newDoc(options: NewDocOptions = {}): Doc {
  const { theme = 'orvandel', units = 'us', template, landscape = true, pageW, pageH } = options;
  const doc: Doc = {
    v: 1,
    id: newId('doc'),
    props: { created: new Date().toISOString() },
    theme: { id: theme, variant: 0, applyToNew: true },
    pages: [],
    masters: {},
    assets: {},
    recordsets: [],
    dataGraphics: {},
    nextId: 1,
    units,
    ...(template === undefined ? {} : { template }),
    stencils: [],
    solutions: [],
  };
  const paper = usualPaper(units);
  const [short, long] = PAPER[paper]!;
  const [w, h] = landscape ? [long, short] : [short, long];
  const print: PrintSetup = { paper, w, h, landscape, fit: 'actual', margins: 0.25 };
  doc.pages.push(newPage(doc, 'Page-1', { w: pageW ?? w, h: pageH ?? h, print }));
  return doc;
}

/** A page record, not yet in the document. Overrides replace whole fields; one without a value clears its field. */
export function newPage(doc: Doc, name: string, overrides: Partial<Page> = {}): Page {
  const paper = usualPaper(doc.units);
  const [short, long] = PAPER[paper]!;
  const w = overrides.w ?? long;
  const h = overrides.h ?? short;
  const page: Page = {
    id: newId('pg'),
    name,
    bg: false,
    w,
    h,
    units: doc.units === 'metric' ? 'mm' : 'in',
    print: { paper, w: short, h: long, landscape: w > h, fit: 'actual', margins: 0.25, center: false },
    autoSize: true,
    shapes: {},
    root: [],
    layers: [],
    guides: [],
    layout: { routeStyle: 'rightAngle', jumpStyle: 'arc', jumpOn: 'last', jumpSize: 0.066, spacing: 0.5 },
    comments: [],
  };
  return withFields(page, overrides);
}

/** A layer record, not yet on a page. */
export function newLayer(name: string): Layer {
  return {
    id: newId('ly'),
    name,
    visible: true,
    print: true,
    active: false,
    lock: false,
    snap: true,
    glue: true,
    color: null,
  };
}
