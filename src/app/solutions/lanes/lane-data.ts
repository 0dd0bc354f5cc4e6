import { phasesUnder } from '../../core/layout/across-phases.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { linkOf } from '../visualizer/process-link.ts';
import { axesOf, frameLanes, frameSeparators } from './chart.ts';

/** The text of a shape in one line. */
export const lineOf = (shape: Shape): string => plainTextOf(shape).replace(/\n/g, ' ').trim();

function setField(page: Page, now: Shape, name: string, value: string): boolean {
  const at = now.data?.findIndex(({ key, label }) => key === name || label === name) ?? -1;
  if (at >= 0) {
    if (now.data![at]!.value === value) return false;
    page.shapes[now.id]!.data![at]!.value = value;
    return true;
  }
  if (!value) return false;
  const shape = page.shapes[now.id]!;
  shape.data ??= [];
  shape.data.push({ key: name, label: name, type: 'string', value });
  return true;
}

/** The same for the field that has the name of the column in the table behind the chart, if there is one. */
function setColumn(page: Page, now: Shape, column: string | undefined, value: string): boolean {
  const hasField = column !== undefined && now.data?.some(({ key, label }) => key === column || label === column);
  return hasField ? setField(page, now, column, value) : false;
}

/** Writes on the shapes in a chart's lanes which lane and which phase they are in. */
export function writeLaneData(page: Page, { id }: Pick<Shape, 'id'>, changed: Set<string>): void {
  const now = plain(page);
  const frame = now.shapes[id]!;
  const { along, length, across, breadth } = axesOf(frame);
  const columns = linkOf(now)?.map;
  const spanOf = (shape: Shape) => {
    const { [along]: start, [length]: size } = shapeBounds(now, shape);
    return { start, end: start + size };
  };
  const phases = frameSeparators(now, frame).map(shape => ({ name: lineOf(shape), ...spanOf(shape) }));
  const lanes = frameLanes(now, frame).map(lane => ({ lane, box: shapeBounds(now, lane) }));
  /** The names of the lanes that a shape lies in: what covers half of others, too, is theirs as well. */
  const laneNames = (shape: Shape, home: Shape) => {
    const { [across]: start, [breadth]: size } = shapeBounds(now, shape);
    const isUnder = ({ lane, box }: (typeof lanes)[number]) =>
      lane === home ||
      (shape.sol?.dvId === undefined &&
        Math.min(start + size, box[across] + box[breadth]) - Math.max(start, box[across]) > box[breadth] / 2);
    return lanes.filter(isUnder).map(({ lane }) => lineOf(lane));
  };
  for (const { lane } of lanes) {
    for (const member of lane.cont!.members) {
      const shape = now.shapes[member];
      if (!shape || shape.kind === 'line' || shape.sol?.cff) continue;
      const name = laneNames(shape, lane).join(', ');
      const under = phasesUnder(shape, spanOf(shape), phases).map(i => phases[i]!.name);
      const phase = under.join(', ');
      let isOther = setField(page, shape, 'Function', name);
      isOther = setColumn(page, shape, columns?.lane, name) || isOther;
      // Without separators a phase can only have come from elsewhere, such as the table behind the chart.
      if (phases.length > 0) {
        isOther = setField(page, shape, 'Phase', phase) || isOther;
        isOther = setColumn(page, shape, columns?.phase, phase) || isOther;
      }
      if (isOther) changed.add(member);
    }
  }
}
