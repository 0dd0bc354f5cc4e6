import { rectInside } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { isScenery } from '../../core/model/scenery.ts';
import type { DataRow, Doc, Page, Recordset, Shape } from '../../core/types/index.ts';
import { isRoom } from '../../render/plan/rooms.ts';

const isRack = ({ sol }: Shape) => Boolean(sol?.rack);
const isPlace = (shape: Shape) => isRoom(shape) || isRack(shape) || shape.cont !== undefined;

/** Whether things stand in a room. */
function isFurnished(page: Page, room: Shape): boolean {
  const box = shapeBounds(page, room);
  return page.root.some(id => {
    const shape = page.shapes[id];
    if (!shape || shape === room || shape.kind === 'line' || shape.kind === 'guide') return false;
    return !isScenery(shape) && !shape.sol?.opening && !isRoom(shape) && rectInside(shapeBounds(page, shape), box);
  });
}

const compared = (text = '') => text.trim().toLowerCase();

/** What a shape is called: each line of its text, and what is known of it. */
const namesOf = (shape: Shape): string[] =>
  [...plainTextOf(shape).split('\n'), ...(shape.data ?? []).map(({ value }) => value)].map(compared).filter(Boolean);

/** What tables of rooms and their first columns are called. */
const ROOMS =
  /^(?:rooms?|spaces?|offices?|room[ _-]?(?:no\.?|number|name|id)|räume|raeume|raum(?:nummer|name|nr\.?)?|büros?|zimmer)$/i;

/** Whether a table is one of places such as rooms, and not of people or things that are in them. */
function isOfPlaces(doc: Doc, page: Page, recordset: Recordset, row: DataRow, place: Shape): boolean {
  const { id, name, key, columns, rows } = recordset;
  const linked = doc.pages.flatMap(({ shapes }) => Object.values(shapes).filter(({ dlink }) => dlink?.rs === id));
  if (linked.length > 0) return linked.some(isPlace);
  // A person's row may name a room, too, but not first.
  const first = [key, columns[0] ?? key];
  const says = ({ cells }: DataRow, names: readonly string[]) =>
    first.some(column => compared(cells[column]) !== '' && names.includes(compared(cells[column])));
  if (says(row, namesOf(place)) || (isRoom(place) && [name, key].some(text => ROOMS.test(text.trim())))) return true;
  const places = Object.values(page.shapes).filter(isPlace).flatMap(namesOf);
  return places.length > 0 && rows.some(one => says(one, places));
}

/**
 * Whether a row of a table that is dropped on a shape is linked to it. Else it becomes a new shape there: people and things
 * come into the rooms, racks and containers that hold such.
 */
export function takesRow(doc: Doc, page: Page, shape: Shape, recordset: Recordset, row: DataRow): boolean {
  if (shape.kind === 'line' || shape.kind === 'guide' || isScenery(shape)) return false;
  const holds = shape.cont !== undefined || isRack(shape) || (isRoom(shape) && isFurnished(page, shape));
  return !holds || isOfPlaces(doc, page, recordset, row, shape);
}
