import { DxfObject, type Groups } from './groups.ts';

/** An entity with its vertices or attributes. */
export interface Entity {
  object: DxfObject;
  parts: readonly DxfObject[];
}

export interface Block {
  base: { x: number; y: number };
  entities: readonly Entity[];
  /** Its content is another file. */
  isElsewhere: boolean;
}

/** Flags of blocks that stand for another file. */
const ELSEWHERE = 4 | 8;

const NOTHING: readonly DxfObject[] = [];

/** Begins an object within an object. */
const EMBEDDED = 101;

/** The objects of a part of a file. */
export function* objectsIn(groups: Groups, { from, to } = { from: 0, to: 0 }): Generator<DxfObject> {
  const { codes } = groups;
  let start = from;
  while (start < to && codes[start] !== 0) start++;
  while (start < to) {
    let end = start + 1;
    while (end < to && codes[end] !== 0 && codes[end] !== EMBEDDED) end++;
    const own = end;
    while (end < to && codes[end] !== 0) end++;
    const embedded = own < end ? new DxfObject(groups.string(own), groups, own + 1, end) : undefined;
    yield new DxfObject(groups.string(start), groups, start + 1, own, embedded);
    start = end;
  }
}

const PART_OF: Readonly<Record<string, string>> = { POLYLINE: 'VERTEX', INSERT: 'ATTRIB' };

/** Gives polylines their vertices and insertions their attributes, which follow them in the file. */
export function assembleEntities(objects: Iterable<DxfObject>): Entity[] {
  const entities: Entity[] = [];
  let parts: DxfObject[] | undefined;
  let wanted: string | undefined;
  for (const object of objects) {
    const { type } = object;
    if (type === wanted) parts!.push(object);
    else if (type !== 'VERTEX' && type !== 'ATTRIB' && type !== 'SEQEND') {
      wanted = Object.hasOwn(PART_OF, type) ? PART_OF[type] : undefined;
      parts = wanted ? [] : undefined;
      entities.push({ object, parts: parts ?? NOTHING });
    } else wanted = undefined;
  }
  return entities;
}

/** The blocks of a drawing by their names in capitals. */
export function blocksIn(objects: Iterable<DxfObject>): Map<string, Block> {
  const blocks = new Map<string, Block>();
  let head: DxfObject | undefined;
  let inside: DxfObject[] = [];
  for (const object of objects) {
    if (object.type === 'BLOCK') {
      head = object;
      inside = [];
    } else if (object.type !== 'ENDBLK') inside.push(object);
    else if (head) {
      const name = head.text(2) || head.text(3);
      const isElsewhere = inside.length === 0 && Boolean(head.num(70) & ELSEWHERE);
      blocks.set(name.toUpperCase(), { base: head.point(10), entities: assembleEntities(inside), isElsewhere });
      head = undefined;
    }
  }
  return blocks;
}
