import { recalcHooks } from '../../core/registries/hooks.ts';
import { pointRules } from '../../core/registries/rules.ts';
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
  const other = conn?.begin?.shape === valve.id ? conn.end : conn?.begin;
  const kind = pidKind(shapes[other?.shape ?? '']);
  return kind && kind === 'instrument';
}

/** Whether a line may end at a connection point of a valve. */
function suits(page: Page, line: Shape, shape: Shape, point: number): boolean {
  if (!ACTUATED.test(shape.master ?? '')) return true;
  const signal = isSignal(page, line, shape);
  return signal === undefined || signal === (point === ACTUATOR);
}

pointRules.push(suits);

// Who lets go of a pipe at an actuator means the valve.
recalcHooks.add(({ before, page, changed, base }) => {
  for (const id of changed) {
    const line = base.shapes[id];
    if (!line?.conn?.dynamic) continue;
    for (const side of ['begin', 'end'] as const) {
      const end = line.conn[side];
      const valve = end && base.shapes[end.shape];
      if (!valve || end.point === undefined || before?.shapes[id]?.conn?.[side] === end) continue;
      if (!suits(base, line, valve, end.point)) page.shapes[id]!.conn![side] = { shape: valve.id };
    }
  }
});
