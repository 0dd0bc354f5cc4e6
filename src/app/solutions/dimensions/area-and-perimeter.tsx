/*
 * Shows the area and perimeter of each selected shape in a table, with totals for several shapes
 * and, for exactly two, the distance and direction between their centers. It reads the store and
 * changes nothing in the document.
 */
import { centerOf, pointDistance } from '../../core/geometry/rect.ts';
import { shapeBounds } from '../../core/model/frame.ts';
import { store } from '../../core/store/store.ts';
import { fmtLen } from '../../core/view/units.ts';
import { longNumberText } from '../../lib/region.ts';
import { areaText, type Measures, measureShape } from '../../shell/families/measure.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import '../dialogs.css';

/**
 * Limits only the rows shown; the totals still count every selected shape.
 */
const MOST_ROWS = 50;

/**
 * Needs two selected shapes, as the assertions below assume; the dialog renders it only then.
 */
function Distance() {
  const { docPage: page, selShapes } = store;
  const [from, to] = selShapes.map(shape => centerOf(shapeBounds(page, shape)));
  // The y difference is taken the other way round because y grows downwards on the page, so angles
  // run anticlockwise from the right. A second center one to the left and one further down gives
  // -135, which is shown as 225.
  const degrees = (Math.atan2(from!.y - to!.y, to!.x - from!.x) * 180) / Math.PI;
  return (
    <p>
      Distance between the centers of the two shapes: <b>{fmtLen(page, pointDistance(from!, to!))}</b> at{' '}
      <b>{longNumberText((degrees + 360) % 360, 1)}°</b>.
    </p>
  );
}

function AreaAndPerimeter() {
  const { docPage: page, selShapes } = store;
  // A shape without a name is listed by its id.
  const rows = selShapes.map(shape => ({ name: shape.name || shape.id, ...measureShape(page, shape) }));
  const sum = (key: 'area' | 'perimeter') => rows.reduce((total, row) => total + row[key], 0);
  // Shared by the shapes and the total. An area of zero, as of an open line, becomes a dash.
  const cells = ({ area, perimeter }: Pick<Measures, 'area' | 'perimeter'>) => (
    <>
      <td>{area > 0 ? areaText(page, area) : '-'}</td>
      <td>{fmtLen(page, perimeter)}</td>
    </>
  );
  // Rows are keyed by index, as two shapes may have the same name.
  return (
    <Dialog title="Shape Area and Perimeter" width={460} noOk cancelLabel="Close" testid="area-perimeter">
      <div class="solution-table">
        <table>
          <thead>
            <tr>
              <th>Shape</th>
              <th>Area</th>
              <th>Perimeter</th>
            </tr>
          </thead>
          <tbody>
            {rows.slice(0, MOST_ROWS).map((row, i) => (
              <tr key={i}>
                <td>{row.name}</td>
                {cells(row)}
              </tr>
            ))}
            {rows.length > 1 && (
              <tr class="total">
                <td>Total</td>
                {cells({ area: sum('area'), perimeter: sum('perimeter') })}
              </tr>
            )}
          </tbody>
        </table>
      </div>
      {selShapes.length === 2 && <Distance />}
      <p class="pane-hint">
        Measured in the page's units{page.scale ? ' and drawing scale' : ''}. Areas count filled, closed outlines; open
        lines add only to the perimeter.
      </p>
    </Dialog>
  );
}

registerDialog('areaPerimeter', AreaAndPerimeter);
