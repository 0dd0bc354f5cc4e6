import type { Doc, Page } from '../../core/types/index.ts';
import { newId } from '../../lib/ids.ts';

/** Gives a document of an earlier version, or one with parts missing, what today's documents have. Changes it. */
export function migrate(doc: Doc): Doc {
  doc.v ??= 1;
  doc.id ||= newId('doc');
  doc.recordsets ??= [];
  doc.dataGraphics ??= {};
  doc.masters ??= {};
  doc.assets ??= {};
  doc.props ??= {};
  doc.theme ??= { id: 'orvandel', variant: 0 };
  doc.nextId ||= 1;
  doc.units ??= 'us';
  doc.stencils ??= [];
  doc.solutions ??= [];
  for (const page of doc.pages) {
    page.layers ??= [];
    page.guides ??= [];
    page.comments ??= [];
    page.layout ??= {};
    page.shapes ??= {};
    page.root ??= [];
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
