import { polylineLength } from '../core/geometry/polyline.ts';
import { activeLayers } from '../core/model/active-layers.ts';
import { routePoints } from '../core/model/frame.ts';
import { shownAngle } from '../core/model/shown-angle.ts';
import { isForeground } from '../core/pages/page-list.ts';
import { slots } from '../core/slots.ts';
import type { EditorStore } from '../core/store/store.ts';
import { fmtAngle, fmtLen } from '../core/view/units.ts';
import { keepChoice, readChoice } from '../lib/local-choices.ts';
import { textsOf } from '../lib/untrusted.ts';

/** The parts of the status bar in order, with the names by which its menu offers them. */
export const STATUS_ITEMS = {
  page: 'Page Number',
  size: 'Width, Height and Angle',
  layer: 'Active Layer',
  language: 'Language',
  macro: 'Macro Recording',
  present: 'Presentation Mode',
  zoomSlider: 'Zoom Slider',
  zoom: 'Zoom',
  fit: 'Fit Page to Current Window',
  windows: 'Switch Windows',
} as const;

export type StatusItem = keyof typeof STATUS_ITEMS;

const KEY = 'orvandel.statusbar';

/** The items that the user has hidden, in every window. */
export const hiddenItems = (): StatusItem[] =>
  textsOf(readChoice(KEY)).filter((id): id is StatusItem => Object.hasOwn(STATUS_ITEMS, id));

export function toggleItem(id: StatusItem): void {
  const hidden = hiddenItems();
  keepChoice(KEY, hidden.includes(id) ? hidden.filter(other => other !== id) : [...hidden, id]);
}

/** "Page 2 of 5" among the foreground pages; any other page goes by its name. */
export function pageText({ doc, docPage }: Pick<EditorStore, 'doc' | 'docPage'>): string {
  if (!isForeground(docPage)) return docPage.name;
  const pages = doc.pages.filter(isForeground);
  return `Page ${pages.indexOf(docPage) + 1} of ${pages.length}`;
}

/** The layers that new shapes join; empty without one. */
export function layerText({ docPage }: Pick<EditorStore, 'docPage'>): string {
  const active = activeLayers(docPage);
  const names = docPage.layers.filter(({ id }) => active.includes(id)).map(({ name }) => name);
  return names.length > 0 ? `Layer: ${names.join(', ')}` : '';
}

/** How large the selection is and how it lies; empty without one. */
export function sizeText({ docPage, sel }: Pick<EditorStore, 'docPage' | 'sel'>): string {
  if (sel.length > 1) return `${sel.length} shapes selected`;
  const shape = docPage.shapes[sel[0] ?? ''];
  if (!shape) return '';
  if (shape.kind !== 'line') {
    const [w, h] = [shape.w, shape.h].map(length => fmtLen(docPage, length));
    return `Width: ${w}   Height: ${h}   Angle: ${fmtAngle(shape.angle ?? 0, 1)}`;
  }
  const length = polylineLength(routePoints(shape));
  return `Length: ${fmtLen(docPage, length)}   Angle: ${fmtAngle(shownAngle(docPage, shape), 0)}`;
}

/** What to do with the points of an outline while they are edited; empty otherwise. */
export function pointsText({ editPoints, sel }: Pick<EditorStore, 'editPoints' | 'sel'>): string {
  if (!editPoints) return '';
  if (slots.editPointsTarget?.()) {
    return 'Drag points to move them and round handles to bend sides. Ctrl+click adds a point, Delete removes it.';
  }
  return sel.length === 1 ? "This shape's points can't be edited." : 'Select one shape to edit its points.';
}

const WIDEST = 360;

/** Where the slider stands for a zoom, 0 to 100. */
export const zoomToSlider = (zoom: number): number => (100 * Math.log(zoom / 0.1)) / Math.log(WIDEST);

export const sliderToZoom = (place: number): number => 0.1 * WIDEST ** (place / 100);
