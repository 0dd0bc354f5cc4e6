import type { Doc } from '../types/index.ts';
import { original } from '../update.ts';

/** Deletes a data graphic of a draft document and takes it off every shape that shows it. */
export function removeDataGraphic(doc: Doc, id: string): void {
  for (const [at, { shapes }] of original(doc).pages.entries()) {
    for (const shape of Object.values(shapes)) if (shape.dg === id) delete doc.pages[at]!.shapes[shape.id]!.dg;
  }
  delete doc.dataGraphics[id];
}
