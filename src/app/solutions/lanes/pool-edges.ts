import { pointInRect } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { glueRules } from '../../core/registries/rules.ts';
import { axesOf } from './chart.ts';
import { isPool } from './pool-lanes.ts';

/** A pool is the paper of its steps; but messages from outside end at its edge, wherever along that they are let go. */
glueRules.push((page, shape, point, radius, from) => {
  if (!isPool(shape) || shape.memberOf !== undefined || shape.parent !== undefined || shape.angle) return undefined;
  const box = shapeBounds(page, shape);
  if (from && pointInRect(box, from)) return undefined;
  const { along, length, across, breadth } = axesOf(shape);
  if (point[along] < box[along] || point[along] > box[along] + box[length]) return undefined;
  const edge = [box[across], box[across] + box[breadth]].find(place => Math.abs(place - point[across]) < radius);
  return edge === undefined ? undefined : { glue: { shape: shape.id }, at: { ...point, [across]: edge } };
});
