/*
 * Describes what a drawing read from a file has to look like, built up from small kinds to
 * `pageRecord` and `docRecord`. Each record names first the fields that its result must have and
 * then those that may be absent. A field wrapped in `or` gets a fallback in place of a missing or
 * unfit value, while a required field without one, such as the pages of a drawing, has nothing to
 * stand in for it. The kinds are constants made when the module loads, so each has to stand above
 * the ones that use it.
 */
import { newId } from '../../lib/ids.ts';
import type {
  Comment,
  CommentReply,
  DataGraphic,
  DataGraphicItem,
  DataGraphicPos,
  DataGraphicRule,
  DataRow,
  DataSet,
  Doc,
  DocProps,
  DocProtection,
  Guide,
  HeaderFooter,
  Layer,
  Macro,
  MacroStep,
  Page,
  PageLayout,
  PageScale,
  PrintSetup,
  Recordset,
  ReportDef,
  RulerGrid,
  Snippet,
  TagFormat,
  ValidationSettings,
} from '../types/index.ts';
import { assetRecord } from './asset.ts';
import {
  anything,
  byId,
  either,
  flag,
  type Kind,
  length,
  list,
  number,
  oneOf,
  or,
  positive,
  record,
  remembered,
  table,
  text,
} from './kind.ts';
import { optionalColor, point, rect, styleSheet, themeRef } from './look.ts';
import { masterRecord } from './master.ts';
import { dataField, dataType, names, placedShape, route, textTable } from './shape.ts';

/**
 * A function and not a shared array: every record that lacks a list gets a fresh one, so adding to
 * it later can't change another record. The same goes for `empty`.
 */
const none = () => [];
const empty = () => ({});
const noText = or(text, () => '');
const off = or(flag, () => false);
/**
 * Which of the two a flag uses decides what silence in a file means: a layer that says nothing is
 * visible and printed, but not locked.
 */
const on = or(flag, () => true);

/**
 * All but `id` have a fallback. Names may be made up, but guides, for one, refer to layers by
 * text, which an invented id would not match.
 */
const layer = record<Layer>(
  {
    id: text,
    name: noText,
    visible: on,
    print: on,
    active: off,
    lock: off,
    snap: on,
    glue: on,
    color: or(optionalColor, () => null),
  },
  { transparency: number },
);

/**
 * Without `vertical` the guide counts as not vertical, but a guide needs its own `pos`, as no
 * place could be assumed for it.
 */
const guide = record<Guide>(
  { id: text, vertical: off, pos: length },
  { point: flag, py: number, angle: number, pin: number, layers: names },
);

/**
 * `positive` judges what `length` made of the value, not the raw value. Used within `or`, so an
 * unfit side is replaced by a standard one and the rest of the record stays.
 */
const side: Kind<number> = (value, lost) => positive(length(value, lost), lost);

/**
 * Fills single gaps with upright Letter paper. A page with no usable setup at all takes the
 * fallback in `pageRecord` instead, which has the same 8.5 by 11 paper but `landscape: true`, to
 * go with the page's own 11 by 8.5.
 */
const print = record<PrintSetup>(
  { paper: or(text, () => 'Letter'), w: or(side, () => 8.5), h: or(side, () => 11), landscape: off },
  { fit: text, fitW: number, fitH: number, scale: number, margins: number, center: flag, gridlines: flag },
);

/**
 * No field is required, so the `{}` that a page without a layout gets is a full layout too. Fields
 * of the kind `anything` are not checked for their form here, so code that reads them can't rely
 * on one.
 */
const layout = record<PageLayout>(
  {},
  {
    routeStyle: route,
    jumpStyle: text,
    jumpOn: text,
    jumpSize: number,
    spacing: number,
    routeDir: text,
    separate: either(flag, text),
    moveAway: flag,
    wallStyle: text,
    dimUnits: text,
    dimPrecision: text,
    areaUnits: text,
    areaPrecision: text,
    org: anything,
    orgW: number,
    orgH: number,
    orgSpacing: anything,
    orgDivider: flag,
    orgFields: anything,
    orgNumber: anything,
    bs: anything,
    bsStyle: anything,
  },
);

/**
 * The keys are the words allowed; the 1 is the same for each and tells nothing apart.
 */
const gridMode = oneOf({ fine: 1, normal: 1, coarse: 1, fixed: 1 });

const rulerGrid = record<RulerGrid>(
  {},
  {
    gridH: gridMode,
    gridV: gridMode,
    fixedH: number,
    fixedV: number,
    minH: number,
    minV: number,
    subH: text,
    subV: text,
    originX: number,
    originY: number,
    zeroX: number,
    zeroY: number,
  },
);

/**
 * `id` is optional here, unlike that of a comment, and none is made up, so code that looks for a
 * reply must cope with one that has no id.
 */
const reply = record<CommentReply>({ author: noText, date: noText, text: noText }, { id: text });

const comment = record<Comment>(
  { id: text, author: noText, initials: noText, date: noText, text: noText, replies: or(list(reply), none) },
  { shape: text, done: flag },
);

/** A page as it may stand in a file. */
export const pageRecord = record<Page>(
  {
    id: or(text, () => newId('pg')),
    name: or(text, () => 'Page'),
    bg: off,
    w: or(side, () => 11),
    h: or(side, () => 8.5),
    units: or(text, () => 'in'),
    print: or(print, () => ({ paper: 'Letter', w: 8.5, h: 11, landscape: true })),
    autoSize: on,
    shapes: or(byId(remembered(placedShape)), empty),
    root: or(names, none),
    layers: or(list(layer), none),
    guides: or(list(guide), none),
    layout: or(layout, empty),
    comments: or(list(comment), none),
  },
  {
    backPage: text,
    plainUnits: text,
    autoBase: rect,
    fitted: point,
    theme: themeRef,
    scale: record<PageScale>({ page: positive, drawing: positive, unit: text }, {}),
    rg: rulerGrid,
    fill: text,
    fx: textTable,
    user: textTable,
    cells: textTable,
    alt: record<NonNullable<Page['alt']>>({}, { title: text, desc: text }),
    readingOrder: names,
    view: record<NonNullable<Page['view']>>({ zoom: number, cx: number, cy: number }, {}),
    data: list(dataField),
    dv: anything,
    masterEdit: text,
    masterBack: text,
    masterStencil: text,
  },
);

/**
 * `created` and `modified` are checked as text only, so whether they can be read as dates is left
 * to the code that uses them.
 */
const props = record<DocProps>(
  {},
  {
    created: text,
    modified: text,
    title: text,
    subject: text,
    author: text,
    manager: text,
    company: text,
    language: text,
    category: text,
    keywords: text,
    comments: text,
    hyperlinkBase: text,
    noPersonal: flag,
  },
);

/**
 * Either direction may be given without the other, as `{ h: 'left' }`, and no default is filled in
 * here.
 */
const position = record<DataGraphicPos>(
  {},
  {
    h: oneOf({ farLeft: 1, left: 1, center: 1, right: 1, farRight: 1 }),
    v: oneOf({ above: 1, top: 1, middle: 1, bottom: 1, below: 1 }),
  },
);

/**
 * An item needs an `id` and a known `kind`, while a missing `field` becomes an empty text. In the
 * rules, `text` written alone is both the name of a field and its kind. `min` and `max` are
 * checked one by one and not against each other.
 */
const dataGraphic = record<DataGraphic>(
  {
    id: text,
    name: noText,
    items: or(
      list(
        record<DataGraphicItem>(
          { id: text, kind: oneOf({ text: 1, bar: 1, icon: 1, color: 1 }), field: noText },
          {
            label: flag,
            pos: position,
            room: number,
            wraps: flag,
            style: text,
            min: number,
            max: number,
            fields: names,
            rules: list(
              record<DataGraphicRule>({ op: text }, { a: text, b: text, color: text, text, icon: number, auto: flag }),
            ),
          },
        ),
      ),
      none,
    ),
  },
  { defaultPos: position, hideText: flag },
);

/**
 * Used for both the `rows` and the `gone` of a recordset, so that the two keep the same form.
 */
const dataRows = list(record<DataRow>({ id: text, cells: or(textTable, empty) }, { formats: textTable }));

/**
 * Missing `rows` become an empty list, but missing `gone` stays absent. Nothing here compares
 * `columns` or `key` with the cells of the rows, so a name may point to no cell.
 */
const recordset = record<Recordset>(
  {
    id: text,
    name: noText,
    source: noText,
    columns: or(names, none),
    key: noText,
    refreshed: noText,
    rows: or(dataRows, none),
  },
  {
    sheet: text,
    gone: dataRows,
    cols: table(
      record<NonNullable<Recordset['cols']>[string]>({}, { label: text, hidden: flag, type: dataType, format: text }),
    ),
    refresh: record<NonNullable<Recordset['refresh']>>({}, { every: number, onOpen: flag, keepEdits: flag }),
  },
);

/**
 * An unknown `scope` turns into 'all', whereas an unknown `fn` in a total has no fallback, since
 * no way of adding up could be assumed.
 */
const report = record<ReportDef>(
  {
    id: text,
    name: noText,
    scope: or(oneOf({ all: 1, page: 1, sel: 1 }), () => 'all'),
    criteria: or(list(record<ReportDef['criteria'][number]>({ field: text, op: text, value: noText }, {})), none),
    props: or(names, none),
    title: noText,
    totals: or(
      list(
        record<ReportDef['totals'][number]>(
          { field: text, fn: oneOf({ count: 1, sum: 1, avg: 1, min: 1, max: 1 }) },
          {},
        ),
      ),
      none,
    ),
    sort: or(list(record<ReportDef['sort'][number]>({ by: text }, { desc: flag })), none),
  },
  { desc: text, groupBy: text, decimals: number, showUnits: flag },
);

/**
 * `cmd` may be any text and `arg` any value: whether a command exists and what it takes is for the
 * code that runs the steps to find out.
 */
const macro = record<Macro>(
  { name: text, steps: or(list(record<MacroStep>({ cmd: text }, { arg: anything })), none) },
  { desc: text },
);

/** A drawing as it may stand in a file. */
export const docRecord = record<Doc>(
  {
    v: or(number, () => 1),
    id: or((value => (typeof value === 'string' && value) || undefined) as Kind<string>, () => newId('doc')),
    props: or(props, empty),
    theme: or(themeRef, () => ({ id: 'orvandel', variant: 0 })),
    pages: list(pageRecord),
    masters: or(table(remembered(masterRecord)), empty),
    assets: or(table(assetRecord), empty),
    recordsets: or(list(recordset), none),
    dataGraphics: or(table(dataGraphic), empty),
    nextId: or(number, () => 1),
    units: or(oneOf({ us: 1, metric: 1 }), () => 'us'),
    stencils: or(names, none),
    solutions: or(names, none),
  },
  {
    template: text,
    stencilNames: textTable,
    styles: list(styleSheet),
    fx: textTable,
    user: textTable,
    cells: textTable,
    dataSets: list(record<DataSet>({ id: text, name: noText, fields: or(list(dataField), none) }, {})),
    reports: list(report),
    snippets: list(record<Snippet>({ id: text, title: noText, page: text, rect }, { whole: flag })),
    macros: list(macro),
    validation: record<ValidationSettings>({}, { ruleSets: names, ignored: names, disabled: names }),
    protect: record<DocProtection>({}, { styles: flag, shapes: flag, preview: flag, backgrounds: flag, masters: flag }),
    headerFooter: record<HeaderFooter>(
      {},
      {
        hl: text,
        hc: text,
        hr: text,
        fl: text,
        fc: text,
        fr: text,
        hMargin: number,
        fMargin: number,
        font: text,
        size: number,
        color: text,
      },
    ),
    pidFormats: table(record<TagFormat>({ sep: text, digits: number, start: number, suffix: text }, {})),
  },
);
