import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { applyChange } from '../../core/cells/cell.ts';
import { keepFreeEnds } from '../../core/cells/free-ends.ts';
import { keepAddedPoints, keepEnds, keepsTextPlace, withoutWriting } from '../../core/cells/new-outline.ts';
import { isEqual } from '../../core/equal.ts';
import { rectInside } from '../../core/geometry/rect.ts';
import { rebuildGroupInstance } from '../../core/masters/rebuild.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { isStateOf, keepMaster } from '../../core/model/keep-master.ts';
import { plainTextOf, textOf } from '../../core/model/rich-text.ts';
import { containersUnder, setContainer } from '../../core/pages/containers.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Master, Page, Shape, SolutionData } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { masterById } from '../../library/master-by-id.ts';
import { shownMaster } from '../../library/open-stencils.ts';
import { userStencil } from '../../library/user-stencils/user-stencil.ts';
import { def } from '../../ui/commands.ts';
import { twoD } from '../../ui/selection.ts';
import { inStyle, isContainer } from './containers.ts';
import { moveToEnds, turnToEnds, turnWithFlow } from './symbol-ends.ts';

const makesGroup = ({ sub, shapes }: Master) => Boolean(sub) || shapes?.[0]?.kind === 'group';

const isConnector = ({ kind, conn }: Pick<Shape, 'kind' | 'conn'>) => kind === 'line' && conn !== undefined;

/** Whether a shape was made from a state of a master of the user's own, whose newest state it can follow. */
const isFollower = ({ kind, master: from }: Shape, { id, kind: made }: Master): boolean =>
  kind !== 'line' && made !== 'line' && from !== undefined && !builtinMaster(id) && isStateOf(from, id);

/** A picture shows all of itself: another outline would only be seen by the lines that end at it. */
const isPicture = ({ image }: Pick<Shape, 'image'>) => image !== undefined && !image.box;

/** Whether a shape can be changed into what a master makes; what holds others only into containers, connectors into connectors. */
function canBecome(shape: Shape, master: Master): boolean {
  if (isFollower(shape, master)) return true;
  if (isConnector(shape)) return master.kind === 'line' && master.conn !== undefined;
  if (!twoD(shape) || shape.kind === 'group' || master.kind === 'line' || makesGroup(master)) return false;
  if (isPicture(shape) && !master.shapes?.[0]?.image) return false;
  const kinds = [shape.cont?.kind ?? 'container', master.cont?.kind ?? 'container'];
  return kinds.every(kind => kind === 'container') && (!shape.cont?.members.length || Boolean(master.cont));
}

/** Whether "Change Shape" does something with a master, for one of the selected shapes. */
export const isChoice = (master: Master): boolean => store.selShapes.some(shape => canBecome(shape, master));

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** A value of the new master, in which what the user changed since the old one stays. */
function takenOver(own: unknown, old: unknown, next: unknown): unknown {
  if (isEqual(own, old)) return next;
  if (!isRecord(own) || !isRecord(next)) return own ?? next;
  const before = isRecord(old) ? old : {};
  const keys = new Set([...Object.keys(own), ...Object.keys(next)]);
  const taken = [...keys].map(key => [key, takenOver(own[key], before[key], next[key])] as const);
  return Object.fromEntries(taken.filter(([, value]) => value !== undefined));
}

/** The data of the diagram type, with what the new master can show of what was put aside. */
function solutionOf(own: SolutionData = {}, old: Master | undefined, master: Master): SolutionData | undefined {
  const { was = {}, ...left } = own;
  const isShown = ([key]: [string, unknown]) => master.sol !== undefined && key in master.sol;
  const shown = Object.fromEntries(Object.entries(was).filter(isShown));
  const aside = Object.fromEntries(Object.entries(was).filter(entry => !isShown(entry)));
  const sol = { ...(takenOver({ ...shown, ...left }, old?.sol, master.sol) as SolutionData) };
  if (Object.keys(aside).length > 0) sol.was = aside;
  return Object.keys(sol).length > 0 ? sol : undefined;
}

/** The shape data, with the fields of the new master; what the user entered stays. */
function dataOf({ data: own = [] }: Shape, old: Master | undefined, master: Master): Partial<Shape> {
  const fieldOf = (from: Master | undefined, key: string) => from?.data?.find(field => field.key === key);
  const data = own.map(field => {
    const [was, is] = [fieldOf(old, field.key), fieldOf(master, field.key)];
    return was && is && field.value === was.value && field.value !== is.value ? { ...field, value: is.value } : field;
  });
  const missing = (master.data ?? []).filter(field => !data.some(({ key }) => key === field.key));
  const changes = missing.length > 0 || data.some((field, i) => field !== own[i]);
  return changes ? { data: [...data, ...missing] } : {};
}

/** Classes and tables write their name themselves. */
const NAMED = ['uml', 'table'] as const;

/** What a connector becomes: it leads as before, and the texts at its ends and what the user gave it stay. */
function otherConnector(line: Shape, master: Master, old: Master | undefined): Partial<Shape> {
  const { name, style, text, sol, beh, quick = master.quick } = line;
  const words = plainTextOf(line);
  const isUsual = !words || (words === old?.text && !line.ownText);
  return {
    master: master.id,
    style: takenOver(style, old?.style, master.style) as Shape['style'],
    text: isUsual ? (master.text ? textOf(master.text) : undefined) : text,
    ...dataOf(line, old, master),
    sol: solutionOf(sol, old, master),
    beh: takenOver(beh, old?.beh, master.beh) as Shape['beh'],
    ...(quick && { quick }),
    ...(old && name.startsWith(old.name) && { name: master.name + name.slice(old.name.length) }),
  };
}

const usualText = ({ text }: Master) => (text ? textOf(text) : undefined);

/** What a shape becomes when it is made from another master: it is what that is, and what the user put in stays. */
function remade(page: Page, shape: Shape, master: Master, old: Master | undefined): Partial<Shape> {
  const { name, alt, beh, quick = master.quick, textBlock } = shape;
  const left = withoutWriting(store.doc, shape);
  const sol = solutionOf(left.sol, old, master);
  const text = plainTextOf(left);
  const isUsual = !text || (text === old?.text && !shape.ownText) || NAMED.some(key => text === old?.sol?.[key]?.name);
  const named = NAMED.find(key => master.sol?.[key]);
  if (named && !isUsual) Object.assign(sol![named]!, { name: text });

  const kept = Object.entries(beh ?? {}).filter(([key, value]) => old?.beh?.[key as keyof typeof beh] !== value);
  const behavior = { ...Object.fromEntries(kept), ...master.beh };
  const oldName = old?.name;
  return {
    master: master.id,
    geom: undefined,
    vgeom: undefined,
    conns: undefined,
    textBlock: keepsTextPlace(store.doc, shape) ? textBlock : undefined,
    adj: master.adj,
    controls: master.controls,
    ...sizeOf(page, shape, master, old),
    ...(master.shapes?.[0]?.image && { image: master.shapes[0].image }),
    ...dataOf(shape, old, master),
    sol,
    text: named ? undefined : isUsual && (master.text || text) ? usualText(master) : left.text,
    ...(quick && { quick }),
    beh: Object.keys(behavior).length > 0 ? behavior : undefined,
    cont: master.cont && { ...master.cont, members: [] },
    ...(oldName && name.startsWith(oldName) && { name: master.name + name.slice(oldName.length) }),
    ...(oldName && alt?.title === oldName && { alt: { ...alt, title: master.name } }),
  };
}

/** Whether a master makes a symbol or a thing seen from above, which has its own proportions; other shapes have any size. */
function isSymbol(master: Master): boolean {
  const { id, beh, scale, geom, w, h } = master;
  if (beh?.keepAspect || scale) return true;
  const doc = { ...store.doc, masters: { ...store.doc.masters, [id]: master } };
  const shape: Shape = { id, kind: 'shape', name: '', x: 0, y: 0, w, h, master: id };
  return geom.t !== 'preset' && shapeGeometry(doc, shape).text.t >= h;
}

/** Symbols with ends of their own, such as those of circuits. */
const hasEnds = (master: Master) => Array.isArray(master.conns) || isSymbol(master);

/** The size of a symbol: as much larger than usual as the one before it was, or as large as its place allows. */
function sizeOf(page: Page, { w, h, sol }: Shape, master: Master, old: Master | undefined): Partial<Shape> {
  // The wall that a door is in says how large the next one is.
  if (master.id === old?.id || sol?.inWall || !hasEnds(master)) return {};
  const usual = sizeOnPage(master, page);
  if (old && hasEnds(old)) {
    const was = sizeOnPage(old, page);
    const by = Math.sqrt((w / was.w) * (h / was.h));
    return { w: usual.w * by, h: usual.h * by };
  }
  if (!isSymbol(master)) return {};
  const by = Math.min(w / usual.w, h / usual.h);
  return { w: usual.w * by, h: usual.h * by };
}

/** Puts what lies on a shape that has become a container into it. */
function fill(page: Page, id: string): void {
  const now = plain(page);
  const box = shapeBounds(now, now.shapes[id]!);
  const inside = now.root.filter(other => other !== id && rectInside(shapeBounds(now, now.shapes[other]!), box));
  for (const [other, container] of containersUnder(now, inside)) {
    if (container === id) setContainer(page, other, id);
  }
}

/** Whether a stencil of the user's own that is open holds the master that a shape was made from. */
const hasOwnMaster = (shape: Shape): boolean =>
  store.stencils.some(id => userStencil(id)?.masters.some(master => isFollower(shape, master)));

def('changeShape', {
  label: 'Change Shape',
  icon: 'changeShape',
  needs: 'choice',
  enabled: () =>
    store.selShapes.some(
      shape =>
        isConnector(shape) || (twoD(shape) && ((shape.kind !== 'group' && !isPicture(shape)) || hasOwnMaster(shape))),
    ),
  run: (id?: string) => {
    const chosen = shownMaster(id ?? '');
    const shapes = chosen ? store.selShapes.filter(shape => canBecome(shape, chosen)) : [];
    if (!chosen || !shapes.length) return;
    const before = { doc: store.doc, page: store.docPage };
    let withoutPin = 0;
    store.exec('Change Shape', (doc, page) => {
      const master = { ...chosen, id: keepMaster(doc, chosen) };
      const isSimple = (shape: Shape) => shape.kind !== 'group' && !makesGroup(master);
      const followers = new Set(
        shapes.filter(shape => isFollower(shape, chosen) && !(isSimple(shape) && shape.master === master.id)),
      );
      for (const shape of shapes) {
        const old = shape.master ? masterById(store.doc, shape.master) : undefined;
        if (followers.has(shape)) {
          page.shapes[shape.id]!.master = master.id;
          rebuildGroupInstance(doc, page, page.shapes[shape.id]!, master, old);
          continue;
        }
        if (isConnector(shape)) {
          applyChange(page.shapes[shape.id]!, otherConnector(shape, master, old));
          continue;
        }
        const change =
          isContainer(shape) && master.cont ? inStyle(shape, master) : remade(store.docPage, shape, master, old);
        applyChange(page.shapes[shape.id]!, change);
        turnToEnds(before, doc, page, shape.id);
        moveToEnds(before, doc, page, shape.id);
        keepAddedPoints(before, doc, page, shape.id);
      }
      const others = shapes.filter(shape => !followers.has(shape));
      withoutPin = keepEnds(before, doc, page, new Set(others.map(({ id }) => id)));
      for (const { id } of others) if (twoD(page.shapes[id]!)) turnWithFlow(before, doc, page, id);
      for (const { id } of others) keepFreeEnds(before, doc, page, id);
      for (const shape of others) if (master.cont && !shape.cont) fill(page, shape.id);
    });
    if (withoutPin > 0) {
      const lines = withoutPin === 1 ? 'One line has' : `${withoutPin} lines have`;
      store.showToast(`${lines} no pin on ${chosen.name} and end${withoutPin === 1 ? 's' : ''} at its edge.`);
    }
  },
});
