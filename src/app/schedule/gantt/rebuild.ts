import { isEqual } from '../../core/equal.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { nextShapeId } from '../../core/model/shape-id.ts';
import { deleteShapes } from '../../core/pages/delete.ts';
import type { Doc, Page, Shape, Style } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import type { GanttDef } from './definition.ts';
import type { GanttLayout } from './layout.ts';
import { type Part, partsOf } from './parts.ts';
import { ganttDef } from './sound-definition.ts';

interface Before {
  /** The page as plain records. */
  base?: Page;
  /** The page before the edit, whose parts showed the chart as it was then. */
  before?: Page;
  shown?: GanttDef;
  /** The chart to show, when it is at hand as a plain record. */
  def?: GanttDef;
}

/** Makes the parts of a chart on a draft page show what it holds; what they show already isn't touched. */
export function rebuildGantt(
  doc: Doc,
  page: Page,
  id: string,
  changed: Set<string> = new Set(),
  { base = plain(page), before, shown, def = ganttDef(base.shapes[id]) }: Before = {},
): void {
  const chart = base.shapes[id];
  if (!chart || !def) return;
  const old = shown && partsOf(shown);
  const { layout, parts } = partsOf(def, shown);
  let looks: Map<string, Part['look']> | undefined;
  const shownLook = (key: string) => {
    looks ??= new Map([...(old?.parts ?? [])].map(part => [part.key, part.look]));
    return looks.get(key);
  };
  const { shapes } = page;

  const byKey = new Map<string, string>();
  const others: string[] = [];
  const left = new Set<string>();
  for (const child of chart.children ?? []) {
    const shape = base.shapes[child];
    if (!shape) continue;
    const key = shape.sol?.gk;
    if (typeof key !== 'string') others.push(child);
    else if (byKey.has(key)) left.add(child);
    else byKey.set(key, child);
  }
  const children: string[] = [];
  for (const part of parts) {
    const shape = base.shapes[byKey.get(part.key) ?? ''];
    if (shape?.kind !== part.fields.kind) {
      const made = nextShapeId(doc);
      shapes[made] = newPart(made, chart, part);
      changed.add(made);
      children.push(made);
      continue;
    }
    byKey.delete(part.key);
    children.push(shape.id);
    const was = before?.shapes[shape.id];
    // Lines of charts that were saved long ago may run elsewhere.
    if (shape === was && old?.parts.has(part) && isEqual(shape.route, part.fields.route)) continue;
    const next = renewed(shape, part, shownLook(part.key));
    if (!next) continue;
    shapes[shape.id] = isEqual(was, next) ? was! : next;
    changed.add(shape.id);
  }
  for (const child of byKey.values()) left.add(child);
  if (left.size > 0) deleteShapes(page, [...left], { ofItself: true });
  children.push(...others);
  if (!isEqual(children, chart.children)) page.shapes[id]!.children = children;
  if (fitChart(page.shapes[id]!, chart, layout)) changed.add(id);
}

/** A part with the letters that the user gave the chart. */
const newPart = (id: string, { id: parent, style }: Shape, { key, fields, text, look }: Part): Shape => ({
  id,
  parent,
  sol: { gk: key },
  ...deepCopy(fields),
  ...deepCopy(look),
  ...(style?.char && { style: deepCopy({ ...look.style, char: { ...look.style?.char, ...style.char } }) }),
  ...(text && { text: textOf(text) }),
});

/** Fields that a part has only when the chart gives them. */
const TURNS = ['angle', 'flipX', 'flipY', 'locX', 'locY', 'hidden'] as const;

/** The shape of a part as the chart has it now; nothing when it is that already. */
function renewed(shape: Shape, part: Part, shownLook: Part['look'] | undefined): Shape | undefined {
  let next: Shape | undefined;
  const set = <K extends keyof Shape>(key: K, value: Shape[K] | undefined) => {
    next ??= { ...shape };
    if (value === undefined) delete next[key];
    else next[key] = value;
  };
  const { fields, text, look } = part;
  for (const name in fields) {
    const key = name as keyof Shape;
    const value = key === 'data' ? withData(shape.data, fields.data!) : fields[key];
    if (!isEqual(shape[key], value)) set(key, deepCopy(value));
  }
  for (const key of TURNS) if (shape[key] !== undefined) set(key, undefined);
  if (text !== undefined && plainTextOf(shape) !== text) set('text', text ? textOf(text) : undefined);
  // Summaries become bold and tasks move in; what the user made of a part otherwise stays.
  if (shownLook && !isEqual(shownLook, look)) {
    set('style', mergedStyle(shape.style, look.style, shownLook.style));
    if (!isEqual(shownLook.quick, look.quick)) set('quick', deepCopy(look.quick));
  }
  return next;
}

/** The fields of a bar, with those that the user added. */
function withData(own: Shape['data'], given: NonNullable<Shape['data']>): Shape['data'] {
  const keys = new Set(given.map(({ key }) => key));
  const more = own?.filter(({ key }) => !keys.has(key)) ?? [];
  return more.length > 0 ? [...given, ...more] : given;
}

function mergedStyle(own: Style = {}, now: Style = {}, was: Style = {}): Style {
  const merged: Style = { ...own };
  for (const part of ['char', 'para'] as const) {
    if (isEqual(now[part], was[part])) continue;
    const next: Record<string, unknown> = { ...merged[part] };
    const [given, shown] = [now[part] ?? {}, was[part] ?? {}] as Record<string, unknown>[];
    for (const key of new Set([...Object.keys(given!), ...Object.keys(shown!)])) {
      if (given![key] === shown![key]) continue;
      if (given![key] === undefined) delete next[key];
      else next[key] = given![key];
    }
    Object.assign(merged, { [part]: next });
  }
  return merged;
}

/** Gives the chart the size of its layout; its top left corner stays. Gives whether something changed. */
function fitChart(
  target: Shape,
  { x, y, w, h, locX = 0.5, locY = 0.5, angle, flipX, flipY }: Shape,
  layout: GanttLayout,
) {
  const isTurned = Boolean(angle || flipX || flipY);
  for (const key of ['angle', 'flipX', 'flipY'] as const) if (target[key] !== undefined) delete target[key];
  if (Math.abs(w - layout.w) < 1e-9 && Math.abs(h - layout.h) < 1e-9) return isTurned;
  target.w = layout.w;
  target.h = layout.h;
  target.x = x + locX * (layout.w - w);
  target.y = y + locY * (layout.h - h);
  return true;
}
