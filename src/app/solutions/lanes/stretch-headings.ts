import { stretchRules } from '../../core/registries/rules.ts';
import { isFrame, isLane, titleBarOf } from './chart.ts';

/** The title and the headings of a chart that is stretched in a group go on filling the room before its steps. */
stretchRules.push((shape, by) => {
  if (isFrame(shape)) return { sol: { ...shape.sol, titleBar: titleBarOf(shape) * by.h } };
  if (!isLane(shape)) return undefined;
  const { heading, headingSize = 0.4 } = shape.cont;
  const factor = heading === 'left' || heading === 'right' ? by.w : by.h;
  return { cont: { ...shape.cont, headingSize: headingSize * factor } };
});
