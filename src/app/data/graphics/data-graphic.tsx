import { shownData } from '../../core/cells/stored.ts';
import { svgMatrix } from '../../core/geometry/matrix.ts';
import { inflateRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { type ExtraReach, type ExtraRenderer, renderExtensions } from '../../core/registries/hooks.ts';
import { themeOf } from '../../core/theme/resolve.ts';
import type { DataField, DataGraphic, DataGraphicPos, Doc, Page, RichText, Shape } from '../../core/types/index.ts';
import { isDraft } from '../../core/update.ts';
import { textBeside } from '../../render/outside-texts.ts';
import { isRoom } from '../../render/plan/rooms.ts';
import { wallWidthOf } from '../../render/plan/walls.tsx';
import { round5 } from '../../render/round.ts';
import { mirrorAbout, uprightTurn, writingMirror } from '../../render/text-turn.ts';
import { captionOf, dataValue, findField, isAmount } from '../fields.ts';
import { barItem } from './bar-item.tsx';
import { dataScale } from './data-scale.ts';
import { iconItem } from './icon.tsx';
import { itemsInRoom } from './in-room.ts';
import type { ItemContext } from './item.ts';
import { itemsOnFront, showsOnFront } from './on-device.ts';
import { type PlacedItem, uprightItem } from './placed-item.ts';
import { DG_DEFAULT_POS, IN_ROOMS } from './styles.ts';
import { textItem } from './text-item.tsx';

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    /**
     * Where a room shows its data, as long as a door or furniture is at the place that its data graphic names. A device in a
     * rack has it while it shows them on its front, since beside the rack they would be taken for another one's.
     */
    dataAt?: DataGraphicPos;
  }
}

/** Inches between a shape and what stands beside it, and between its edge and what stands within. */
const GAP = 0.06;
const INSET = 0.03;

/** The top-left corner of an item in the box of its shape. */
export function dgItemPos({ h, v }: DataGraphicPos, W: number, H: number, w: number, ih: number, inset = INSET) {
  const x = { farLeft: -GAP - w, left: inset, center: (W - w) / 2, right: W - w - inset, farRight: W + GAP }[
    h ?? 'center'
  ];
  const y = { above: -GAP - ih, top: inset, middle: (H - ih) / 2, bottom: H - ih - inset, below: H + GAP }[
    v ?? 'middle'
  ];
  return { x, y };
}

/** The places in a room that are nearest to those beside other shapes. */
const WITHIN = { farLeft: 'left', farRight: 'right', above: 'top', below: 'bottom' } as const;

function placeInRoom({ h, v }: DataGraphicPos): DataGraphicPos {
  return { h: h === 'farLeft' || h === 'farRight' ? WITHIN[h] : h, v: v === 'above' || v === 'below' ? WITHIN[v] : v };
}

const DRAWN = { text: textItem, bar: barItem, icon: iconItem };

function graphicOf(doc: Doc, { kind, dg }: Shape): DataGraphic | undefined {
  return dg && kind !== 'line' && Object.hasOwn(doc.dataGraphics, dg) ? doc.dataGraphics[dg] : undefined;
}

/** How far a shape's own text reaches above or below it; what its data graphic shows there stands beyond. */
function textReach(doc: Doc, page: Page, shape: Shape, side: DataGraphicPos['v']): number {
  const text = side === 'above' || side === 'below' ? textBeside(doc, page, shape) : null;
  if (!text) return 0;
  const isTop = (side === 'above') !== (writingMirror(page, shape)?.y === -1);
  return Math.max(0, isTop ? -text.y : text.y + text.h - shape.h);
}

/** The same of the count of hidden people, which stands under the right half of their manager. */
const countReach = ({ sol }: Shape, { h, v }: DataGraphicPos): number =>
  v === 'below' && (h === 'center' || h === 'right') && typeof sol?.collapsed === 'number' ? 0.2 - GAP : 0;

/** Inches beside a rack in which the cables of its devices run. */
const CABLES = 0.25;

/** How far what a shape is mounted in reaches beyond its sides, with room for cables: a label stands beside the whole rack. */
function mountReach(page: Page, shape: Shape, side: DataGraphicPos['h']): number {
  const mount = side === 'farLeft' || side === 'farRight' ? page.shapes[shape.glue2d?.shape ?? ''] : undefined;
  if (!mount?.sol?.rack || shape.angle || mount.angle) return 0;
  const [own, around] = [shapeBounds(page, shape), shapeBounds(page, mount)];
  const beyond = side === 'farLeft' ? own.x - around.x : around.x + around.w - own.x - own.w;
  return beyond < 0 ? 0 : beyond + CABLES;
}

const said = new WeakMap<RichText, ReadonlySet<string>>();

/** Whether a value stands as a line in the shape's own text. Equal numbers may mean something else. */
export function standsInText({ text }: Shape, field: DataField): boolean {
  if (!text || isAmount(field.value)) return false;
  let lines = said.get(text);
  if (!lines) {
    lines = new Set(
      plainTextOf({ text })
        .split('\n')
        .map(line => line.trim()),
    );
    if (!isDraft(text)) said.set(text, lines);
  }
  return lines.has(shownData(field).trim()) || lines.has(field.value.trim());
}

/**
 * Whether the shape's own text tells a field. Of two with the same value it tells the first: the room "Reception" may belong
 * to a department of that name.
 */
export const saysItself = (shape: Shape, field: DataField): boolean =>
  shape.data?.find(({ value }) => value.trim() === field.value.trim()) === field && standsInText(shape, field);

/** The items of a data graphic at their places on a shape, as large as it shows them. */
function placedItems(doc: Doc, page: Page, shape: Shape, graphic: DataGraphic): PlacedItem[] {
  if (showsOnFront(shape)) {
    const items = graphic.items.map(({ pos: _, room: __, wraps: ___, ...item }) => item);
    return itemsOnFront(shape, itemsOn(doc, page, shape, { ...graphic, items, defaultPos: undefined }));
  }
  const scale = dataScale(shape);
  if (scale === 1) return itemsOn(doc, page, shape, graphic);
  const large = { ...shape, w: shape.w / scale, h: shape.h / scale };
  return itemsOn(doc, page, large, graphic).map(item => ({
    ...item,
    x: item.x * scale,
    y: item.y * scale,
    w: item.w * scale,
    h: item.h * scale,
    scale,
    ...(item.beyond && { beyond: { w: (item.beyond.w ?? 0) * scale, h: (item.beyond.h ?? 0) * scale } }),
  }));
}

/** The same in their usual size. */
function itemsOn(doc: Doc, page: Page, shape: Shape, graphic: DataGraphic): PlacedItem[] {
  const itemsOf = (frame: Shape) => itemsAt(doc, page, frame, graphic);
  return isRoom(shape) && !shape.beh?.upright ? itemsInRoom(doc, page, shape, itemsOf) : itemsOf(shape);
}

/** The items in the box of a shape; those at the same place stand on top of each other. */
function itemsAt(doc: Doc, page: Page, shape: Shape, graphic: DataGraphic): PlacedItem[] {
  const theme = themeOf(doc, page);
  const turn = uprightTurn(page, shape);
  const offsets = new Map<string, number>();
  const otherValue = (field: string) => dataValue(shape, field) ?? '';
  const isInside = isRoom(shape);
  // The walls stand about the edge of a room.
  const inset = INSET + (shape.sol?.wallRoom ? wallWidthOf(shape) / 2 : 0);
  return graphic.items.flatMap(item => {
    const field = item.kind === 'color' ? undefined : findField(shape.data, item.field);
    if (item.kind === 'color' || !field) return [];
    const values = [field.value, ...(item.fields ?? []).map(otherValue)];
    if (!values.some(value => value.trim())) return [];
    if (item.kind === 'text' && !graphic.hideText && saysItself(shape, field)) return [];
    const context: ItemContext = {
      item,
      value: field.value,
      shown: shownData(field),
      caption: captionOf(field),
      theme,
      width: shape.w,
      room: Math.min(item.room ?? Infinity, isInside ? shape.w - 2 * inset : Infinity),
      otherValue,
    };
    const asDrawn = DRAWN[item.kind](context);
    if (!asDrawn) return [];
    const drawn = uprightItem(asDrawn, turn);
    const usual = isInside ? IN_ROOMS[item.kind] : DG_DEFAULT_POS[item.kind];
    const wanted = { ...usual, ...(item.pos ?? graphic.defaultPos) };
    const pos = isInside ? (shape.sol?.dataAt ?? placeInRoom(wanted)) : wanted;
    const place = `${pos.h} ${pos.v}`;
    const offset = offsets.get(place) ?? Math.max(textReach(doc, page, shape, pos.v), countReach(shape, pos));
    offsets.set(place, offset + drawn.advance);
    const { x, y } = dgItemPos(pos, shape.w, shape.h, drawn.w, drawn.h, inset);
    const up = pos.v === 'bottom' || pos.v === 'above';
    const aside = mountReach(page, shape, pos.h) * (pos.h === 'farLeft' ? -1 : 1);
    return { ...drawn, id: item.id, place, x: x + aside, y: up ? y - offset : y + offset };
  });
}

/** Whether a word is broken in what a data graphic shows on a shape. */
export const breaksWords = (doc: Doc, page: Page, shape: Shape, graphic: DataGraphic): boolean =>
  placedItems(doc, page, shape, graphic).some(({ inPieces }) => inPieces);

/** The texts, bars and icons that a shape's data graphic shows on it; they stay readable on flipped shapes. */
const renderDataGraphic: ExtraRenderer = (doc, page, shape) => {
  const graphic = graphicOf(doc, shape);
  const items = graphic ? placedItems(doc, page, shape, graphic) : [];
  if (items.length === 0) return null;
  const mirror = writingMirror(page, shape);
  const back = mirror && svgMatrix(mirrorAbout(mirror, shape.w / 2, shape.h / 2));
  return (
    <g class="dg" pointer-events="none" transform={back}>
      {items.map(({ id, x, y, style, upright, scale = 1, draw }) => (
        <g
          key={id}
          data-dg={style}
          transform={`translate(${round5(x)} ${round5(y)})${scale === 1 ? '' : ` scale(${round5(scale)})`}`}
        >
          {upright ? <g transform={svgMatrix(upright)}>{draw()}</g> : draw()}
        </g>
      ))}
    </g>
  );
};

/** Strokes reach a little beyond what they outline. */
const STROKE = 0.03;

/** The parts of the shape's box coordinates that its data graphic covers. */
const dataGraphicReach: ExtraReach = (doc, page, shape) => {
  const graphic = graphicOf(doc, shape);
  if (!graphic) return undefined;
  const mirror = writingMirror(page, shape);
  return placedItems(doc, page, shape, graphic).map(({ x, y, w, h, beyond }) => {
    const box = inflateRect({ x, y, w: w + (beyond?.w ?? 0), h: h + (beyond?.h ?? 0) }, STROKE);
    return {
      ...box,
      x: mirror?.x === -1 ? shape.w - box.x - box.w : box.x,
      y: mirror?.y === -1 ? shape.h - box.y - box.h : box.y,
    };
  });
};

renderExtensions.render = renderDataGraphic;
renderExtensions.reach.push(dataGraphicReach);
