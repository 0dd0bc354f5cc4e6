/*
 * Pushes `del` rows into the sections that carry a `keeps` list, one for each row index that a
 * source section has and the shape neither keeps nor holds. Masters are indexed by id and their
 * shapes, nested ones too, by shape id, so that the chain of sources can be followed by lookup.
 * The walk hands the master of a group down to its children and changes the model in place.
 */
import type { VsdMaster, VsdRow, VsdSection, VsdShape } from './model.ts';

/** Masters that are based on one another. */
const MOST_MASTERS = 10;

type Masters = ReadonlyMap<number, ReadonlyMap<number, VsdShape>>;

const masterIndex = (masters: readonly VsdMaster[]): Masters =>
  new Map(masters.map(({ id, shapes }) => [id, new Map(withMembers(shapes).map(shape => [shape.id, shape]))]));

const withMembers = (shapes: readonly VsdShape[]): VsdShape[] =>
  shapes.flatMap(shape => [shape, ...withMembers(shape.children)]);

/** What a shape has its outline from, the nearest first; `outer` is the master of its group. */
function sourcesOf(shape: VsdShape, outer: number | undefined, masters: Masters): VsdShape[] {
  const found: VsdShape[] = [];
  let [at, master]: [VsdShape | undefined, number | undefined] = [shape, shape.master ?? outer];
  while (at && master !== undefined && found.length < MOST_MASTERS) {
    const shapes = masters.get(master);
    const isTop: boolean = at.masterShape === undefined && at.master !== undefined;
    // A shape with a master but no `masterShape` stands for the first shape of that master; others
    // are looked up by id. A failed lookup ends the walk.
    at = isTop ? shapes?.values().next().value : shapes?.get(at.masterShape ?? -1);
    if (at) found.push(at);
    master = at?.master;
  }
  return found;
}

const isSame = (section: VsdSection) => (other: VsdSection) => other.n === section.n && other.ix === section.ix;

/** Shapes whose outline has fewer rows than that of their master leave out the others. */
export function leaveOutRows(masters: readonly VsdMaster[], pages: readonly { shapes: readonly VsdShape[] }[]): void {
  const index = masterIndex(masters);
  const visit = (shapes: readonly VsdShape[], outer: number | undefined) => {
    for (const shape of shapes) {
      for (const section of shape.sections) {
        const { keeps, rows } = section;
        if (!keeps) continue;
        const there = new Set([...keeps, ...rows.map(({ ix }) => ix)]);
        const sources = sourcesOf(shape, outer, index).flatMap(source => source.sections.find(isSame(section)) ?? []);
        // With `keeps` [1], an own row 2 and master rows 1, 2 and 3, just 3 remains and gets a
        // `del` row.
        const left = new Set(sources.flatMap(source => source.rows.map(({ ix }) => ix)).filter(ix => !there.has(ix)));
        rows.push(...[...left].map((ix): VsdRow => ({ ix: ix!, del: true, cells: [] })));
      }
      visit(shape.children, shape.master ?? outer);
    }
  };
  for (const { shapes } of [...masters, ...pages]) visit(shapes, undefined);
}
