/*
 * Lets the user move the selected shapes, or duplicates of them, by an offset typed either as two
 * lengths or as an angle with a distance. Both ways end in one page offset, dx and dy, which goes
 * to the moveShapes command when the dialog is confirmed. Page y grows downward while the dialog
 * counts up as positive, so each way flips the sign of y. Loading the module registers the dialog
 * under its id.
 */
import { useState } from 'preact/hooks';
import type { Point } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, RadioGroup } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';

type Mode = 'axes' | 'angle';

const MODES: readonly Option<Mode>[] = [
  ['axes', 'Horizontal and vertical'],
  ['angle', 'Angle and distance'],
];

const MOST_COPIES = 500;

/** Rounding of an angle's sine and cosine is no distance. */
const noted = (inches: number) => (Math.abs(inches) < 1e-9 ? 0 : inches);

/** The way on the page, whose y points down, of a distance at an angle that turns counter-clockwise. */
function wayAt(distance: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  // A distance of 2 at 90 degrees gives an x of about 1e-16, which becomes 0, and a y of -2, which
  // is up on the page.
  return { x: noted(distance * Math.cos(angle)), y: noted(-distance * Math.sin(angle)) };
}

function MoveShapes() {
  // Each way keeps its own values here rather than in the fields, so switching back and forth
  // loses nothing that was typed.
  const [mode, setMode] = useState<Mode>('axes');
  const [across, setAcross] = useState(1);
  const [up, setUp] = useState(0);
  const [distance, setDistance] = useState(1);
  const [angle, setAngle] = useState(0);
  const [isCopy, setCopy] = useState(false);
  const [copies, setCopies] = useState(1);
  const ok = () => {
    // Besides rounding, noted turns the -0 that negating an untouched vertical distance gives into
    // a plain 0.
    const { x: dx, y: dy } = mode === 'axes' ? { x: across, y: noted(-up) } : wayAt(distance, angle);
    // The number of copies survives clearing the checkbox, so it counts only while the box is
    // checked; 0 stands for moving without duplicating.
    run('moveShapes', { dx, dy, copies: isCopy ? copies : 0 });
  };
  return (
    <Dialog title="Move Shapes" width={400} onOk={ok} help="rb-view-macros">
      <RadioGroup value={mode} options={MODES} onChange={setMode} />
      {mode === 'axes' ? (
        <>
          <FormRow label="Horizontal">
            <LengthInput key="across" value={across} onChange={setAcross} testid="move-across" />
          </FormRow>
          <FormRow label="Vertical">
            <LengthInput key="up" value={up} onChange={setUp} testid="move-up" />
          </FormRow>
        </>
      ) : (
        <>
          <FormRow label="Distance">
            <LengthInput key="distance" value={distance} onChange={setDistance} />
          </FormRow>
          <FormRow label="Angle">
            <NumberField key="angle" value={angle} min={-360} max={360} suffix="°" onChange={setAngle} />
          </FormRow>
        </>
      )}
      <Checkbox label="Duplicate the shapes" checked={isCopy} onChange={setCopy} />
      {isCopy && (
        <FormRow label="Number of copies">
          <NumberField whole value={copies} min={1} max={MOST_COPIES} onChange={setCopies} />
        </FormRow>
      )}
      <p class="muted">
        Positive vertical distances move up, as on the rulers. Angles are counterclockwise from the right.
      </p>
    </Dialog>
  );
}

registerDialog('moveShapes', MoveShapes);
