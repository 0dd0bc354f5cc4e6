/*
 * Registers the shape commands under ids that begin with "op.", as an effect of loading the
 * module; it exports nothing. The five set operations share one loop, where shapeOpCommand wraps
 * each one, while the other commands run their own functions directly.
 */
import { def, util } from '../../ui/commands.ts';
import { fitCurves } from './fit-curve.ts';
import { joinShapes } from './join.ts';
import { offsetShapes } from './offset.ts';
import { combine, fragment, intersect, type SetOperation, shapeOpCommand, subtract, union } from './set-operations.ts';
import { trimShapes } from './trim.ts';

const SET_OPERATIONS: [id: string, label: string, operation: SetOperation][] = [
  ['union', 'Union', union],
  ['combine', 'Combine', combine],
  ['intersect', 'Intersect', intersect],
  ['subtract', 'Subtract', subtract],
  ['fragment', 'Fragment', fragment],
];

for (const [id, label, operation] of SET_OPERATIONS) {
  // Fragment is enabled for any selection because it can also split a single shape into its
  // separate parts.
  def(`op.${id}`, {
    label,
    icon: id,
    enabled: operation === fragment ? util.hasSel : util.has2,
    run: shapeOpCommand(label, operation),
  });
}

def('op.join', { label: 'Join', icon: 'combine', enabled: util.has2, run: joinShapes });
def('op.trim', { label: 'Trim', icon: 'crop', enabled: util.hasSel, run: trimShapes });
def('op.offset', { label: 'Offset...', icon: 'frame', enabled: util.hasSel, run: offsetShapes });
def('op.fitCurve', { label: 'Fit Curve', icon: 'spline', enabled: util.hasSel, run: fitCurves });
