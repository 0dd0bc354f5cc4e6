import { shapeRecord } from '../../../core/records/shape.ts';
import type { Container, Page, Shape } from '../../../core/types/index.ts';
import { fitRoom } from './container-room.ts';
import type { FormulaQueueEntry, PageImportState } from './page-state.ts';
import type { ShapeCells } from './shape-cells.ts';

/** The user row that holds a container's settings as the program keeps them. */
const ROW = 'qvStructure';

/** What the relations of a shape mean. */
const MEMBERS = 1;
const TARGET = 2;
const CONTAINER = 4;

/** The shapes that a shape depends on, by what it has to do with them. */
function relationsOf({ raw }: FormulaQueueEntry, idMap: ReadonlyMap<string, string>): Map<number, string[]> {
  const relations = new Map<number, string[]>();
  const formula = raw.cells.get('Relationships')?.f ?? '';
  for (const [, code, sheets] of formula.matchAll(/DEPENDSON\(\s*(\d+)((?:[^()]|\(\))*)\)/gi)) {
    const ids = [...sheets!.matchAll(/Sheet\.(\d+)!SheetRef\(\)/gi)].flatMap(([, id]) => idMap.get(id!) ?? []);
    relations.set(Number(code), [...(relations.get(Number(code)) ?? []), ...ids]);
  }
  return relations;
}

/** Restores containers, lists and callouts with their shapes. */
export function readContainers({ page, fxq, idMap }: PageImportState): void {
  const relations = new Map(fxq.map(entry => [entry.id, relationsOf(entry, idMap)]));
  const containedIn = new Map<string, string[]>();
  for (const [id, own] of relations) {
    for (const container of own.get(CONTAINER) ?? []) {
      const members = containedIn.get(container);
      if (members) members.push(id);
      else containedIn.set(container, [id]);
    }
  }

  const containers: Shape[] = [];
  for (const { id, cells, own: record } of fxq) {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line') continue;
    const type = cells.user('msvStructureType')?.toLowerCase();
    const own = relations.get(id)!;
    if (type === 'container' || type === 'list') {
      const listed = own.get(MEMBERS) ?? [];
      const members = (listed.length ? listed : (containedIn.get(id) ?? [])).filter(
        member => member !== id && page.shapes[member],
      );
      shape.cont = { ...settingsOf(cells, type), members: [...new Set(members)] };
      containers.push(shape);
    } else if (type === 'callout') {
      const target = own.get(TARGET)?.[0];
      if (target && page.shapes[target]) shape.callout = { target };
    }
    if (record) dropStructureRows(shape);
  }
  joinMembers(page, containers);
}

/** Lets the containers that another program made stay as they are; to be called when the page has its size on paper. */
export function keepContainers({ page, fxq }: PageImportState): void {
  for (const { id, cells } of fxq) {
    const shape = page.shapes[id];
    if (shape?.cont && cells.user(ROW) === undefined) fitRoom(page, shape);
  }
}

/** In drawings of our own these rows only repeat the container's record. */
function dropStructureRows(shape: Shape): void {
  if (!shape.user) return;
  const kept = Object.entries(shape.user).filter(
    ([name]) => !/^(?:qvStructure|msvStructureType|msvSD(?:Container|List).*)$/.test(name),
  );
  if (kept.length) shape.user = Object.fromEntries(kept);
  else delete shape.user;
}

function settingsOf(cells: ShapeCells, type: 'container' | 'list'): Omit<Container, 'members'> {
  const value = cells.user(ROW);
  if (value !== undefined) {
    try {
      const settings = shapeRecord.fields.get('cont')!({ kind: type, ...JSON.parse(value) }, []) as Container;
      if (settings) return settings;
    } catch {
      // Others may have cut it; what their cells say is left.
    }
  }
  const number = (name: string) => {
    const text = cells.user(name);
    return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
  };
  const resize = number('msvSDContainerResize');
  const margin = number('msvSDContainerMargin');
  const settings: Omit<Container, 'members'> = {
    kind: type,
    heading: 'top',
    autoResize: resize === 0 ? 'none' : resize === 2 ? 'fit' : 'expand',
  };
  if (margin !== undefined) settings.margin = margin;
  if (cells.user('msvSDContainerLocked') === '1') settings.locked = true;
  if (type === 'list') {
    settings.listDir = number('msvSDListDirection') === 0 ? 'h' : 'v';
    const spacing = number('msvSDListSpacing');
    if (spacing !== undefined) settings.listSpacing = spacing;
  }
  return settings;
}

/** Every member belongs to the smallest of the containers that list it. */
function joinMembers(page: Page, containers: readonly Shape[]): void {
  const area = ({ w, h }: Shape) => w * h;
  for (const container of containers) {
    for (const id of container.cont!.members) {
      const member = page.shapes[id]!;
      const other = member.memberOf && page.shapes[member.memberOf];
      if (!other || area(container) < area(other)) member.memberOf = container.id;
    }
  }
}
