import { placeMaster } from '../../core/masters/place.ts';
import { isSheetBorder } from '../../core/pages/sheet.ts';
import { layBorder } from '../../core/pages/sheet-border.ts';
import { dropHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Glue2D, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { rounded } from '../../lib/round.ts';
import { noteStep } from '../../ui/commands.ts';
import { offerRoom } from '../../ui/offer-room.ts';
import { followTemplate } from './connector-master.ts';
import { putIntoLine } from './into-line.ts';
import { followLetters } from './usual-letters.ts';

/**
 * Places a master on the current page as if the user had dropped it, its pin at a page point. With the id of a connector
 * the new shape goes between the shapes that it joins; with `glue` it stays at the connection point that it met.
 */
export function dropMaster(master: Master, at: Point, connector?: string, glue?: Glue2D): void {
  store.asOneStep(() => drop(master, at, connector, glue));
}

function drop(master: Master, at: Point, connector?: string, glue?: Glue2D): void {
  const { docPage } = store;
  const isBorder = isSheetBorder(master.geom);
  const split = connector === undefined || isBorder ? undefined : docPage.shapes[connector];
  const label = `Drop ${master.name}`;
  const put = (doc: Doc, page: Page): Shape => {
    const { x, y, ...size } = isBorder ? layBorder(doc, page, master, at) : at;
    const shape = placeMaster(doc, page, master, x, y, size);
    followTemplate(doc, shape);
    followLetters(page, shape);
    if (glue && !isBorder) shape.glue2d = glue;
    return shape;
  };
  let id = '';
  if (split?.conn) id = putIntoLine(label, split, at, put);
  else {
    store.exec(label, (doc, page) => {
      id = put(doc, page).id;
      return [id];
    });
  }
  const placed = store.docPage.shapes[id];
  if (!placed) return;
  if (isBorder && (store.docPage.w !== docPage.w || store.docPage.h !== docPage.h)) {
    fitPage();
    offerRoom(docPage).catch(console.error);
  }
  // A group that took the shape in is what a click on it would select.
  if (placed.parent) store.select([store.topOf(id)]);
  if (master.data?.some(field => field.ask)) store.openDialog('shapeData', { id });
  for (const hook of dropHooks) hook(id, master);
  noteStep('dropShape', { master: master.id, x: rounded(at.x, 4), y: rounded(at.y, 4) });
}
