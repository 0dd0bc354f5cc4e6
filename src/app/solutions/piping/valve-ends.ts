import { asideRules, endRules } from '../../core/registries/rules.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { pidKind } from './tags.ts';

/** Valves with an actuator, whose connection point follows on those of the valve's two ends. */
const ACTUATED = /^pidv\.(control|controlMotor|solenoidV)$/;
const ACTUATOR = 2;
const SIGNAL = /^pidl\./;

/** Whether a line at a valve carries a signal rather than what flows; nothing when neither it nor its other end tells. */
function isSignal({ shapes }: Page, { conn, master = '', sol }: Shape, valve: Shape): boolean | undefined {
  if (sol?.pidKind === 'line') return false;
  if (SIGNAL.test(master)) return true;
  const other = [conn?.begin, conn?.end].find(end => end && end.shape !== valve.id);
  const kind = pidKind(shapes[other?.shape ?? '']);
  return kind && kind === 'instrument';
}

endRules.push((page, line, shape, point) => {
  if (!ACTUATED.test(shape.master ?? '')) return true;
  const signal = isSignal(page, line, shape);
  return signal === undefined || signal === (point === ACTUATOR);
});

/** Signals and what measures in a pipe are no part of it. A pipe that an instrument stands in is. */
asideRules.push((page, line, shape) => pidKind(shape) !== 'instrument' && isSignal(page, line, shape) === true);
