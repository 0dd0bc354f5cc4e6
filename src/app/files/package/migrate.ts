import type { Doc, Page } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';
import { isRecord, textsOf } from '../../lib/untrusted.ts';

const isList = Array.isArray;
const isText = (value: unknown): boolean => typeof value === 'string';

/** Gives a document of an earlier version, or one with parts missing or odd, what today's documents have. Changes it. */
export function migrate(doc: Doc): Doc {
  doc.v ??= 1;
  if (!isText(doc.id) || !doc.id) doc.id = newId('doc');
  if (!isList(doc.recordsets)) doc.recordsets = [];
  if (!isRecord(doc.dataGraphics)) doc.dataGraphics = {};
  if (!isRecord(doc.masters)) doc.masters = {};
  if (!isRecord(doc.assets)) doc.assets = {};
  if (!isRecord(doc.props)) doc.props = {};
  if (!isRecord(doc.theme)) doc.theme = { id: 'orvandel', variant: 0 };
  if (!(doc.nextId > 0)) doc.nextId = 1;
  if (!isText(doc.units)) doc.units = 'us';
  doc.stencils = textsOf(doc.stencils);
  doc.solutions = textsOf(doc.solutions);
  for (const page of doc.pages) {
    if (!isList(page.layers)) page.layers = [];
    if (!isList(page.guides)) page.guides = [];
    if (!isList(page.comments)) page.comments = [];
    if (!isRecord(page.layout)) page.layout = {};
    if (!isRecord(page.shapes)) page.shapes = {};
    for (const [id, shape] of Object.entries(page.shapes)) if (!isRecord(shape)) delete page.shapes[id];
    if (!isList(page.root)) page.root = [];
    doc.nextId = Math.max(doc.nextId, highestNumber(page) + 1);
  }
  return doc;
}

/** The highest number among the page's shape ids, which are "s" and a number. */
function highestNumber({ shapes }: Page): number {
  let highest = 0;
  for (const id of Object.keys(shapes)) {
    const number = Number(id.replace(/^s/, ''));
    if (Number.isSafeInteger(number) && number > highest) highest = number;
  }
  return highest;
}
