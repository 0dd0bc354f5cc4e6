/*
 * Shows the geometry of the primary selected shape in a task pane and turns what is typed there
 * into one store step for the whole selection. A line gets rows for its two ends, length and
 * angle; other shapes get rows for pin, size, proportions, angle and pin place. Each row wraps the
 * new value in a `ShapeEdit` and hands it to `edit`, which applies it to the selected shapes
 * inside `store.exec`. Stored y grows downwards while the pane counts from the bottom edge, so Y
 * is turned over with `page.h - y` both when shown and when typed.
 */
import { keepsProportions, maySize } from '../../core/pages/size.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { Checkbox, FormRow, Select } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { AngleInput } from './angle-input.tsx';
import { keepProportions, movePin, pinOnPage, resizeTo, type ShapeEdit, setPinPlace, turnTo } from './box-edits.ts';
import { choosesBegin, lineAngle, lineEnds, moveEnd, routeLength, setLength, setLineAngle } from './line-edits.ts';

/**
 * Fractions of the box, with `locY` 0 at the top. The names are both value and label of the list,
 * so they must differ from one another and from `CUSTOM`.
 */
const PIN_PLACES: readonly (readonly [name: string, locX: number, locY: number])[] = [
  ['Top-Left', 0, 0],
  ['Top-Center', 0.5, 0],
  ['Top-Right', 1, 0],
  ['Center-Left', 0, 0.5],
  ['Center-Center', 0.5, 0.5],
  ['Center-Right', 1, 0.5],
  ['Bottom-Left', 0, 1],
  ['Bottom-Center', 0.5, 1],
  ['Bottom-Right', 1, 1],
];
const CUSTOM = 'Custom';

/**
 * Pin fractions may come from arithmetic, so 0.5000001 still counts as 0.5, while 0.49999 does
 * not.
 */
const isNear = (a: number, b: number) => Math.abs(a - b) < 1e-6;

/** Makes one step that changes each selected shape. */
function edit(label: string, change: ShapeEdit): void {
  // The loop runs inside a single `exec`, so several shapes make one step. Ids without a shape on
  // the draft page are skipped.
  const ids = store.sel;
  store.exec(label, (doc, page) => {
    for (const id of ids) if (page.shapes[id]) change(page, page.shapes[id], doc);
  });
}

interface LengthRowProps {
  label: string;
  value: number;
  above?: number;
  disabled?: boolean;
  onChange: (inches: number) => void;
}

/**
 * The label also forms the test id, as in `size-Width`, so rewording it changes that id too.
 */
const LengthRow = ({ label, ...field }: LengthRowProps) => (
  <FormRow label={label}>
    <LengthInput {...field} width="100%" testid={`size-${label}`} />
  </FormRow>
);

interface AngleRowProps {
  value: number;
  disabled?: boolean;
  onChange: (degrees: number) => void;
}

const AngleRow = (field: AngleRowProps) => (
  <FormRow label="Angle">
    <AngleInput {...field} testid="size-Angle" />
  </FormRow>
);

/**
 * Values shown are those of the primary shape, but a typed one goes to the whole selection.
 */
function BoxRows({ page, shape }: { page: Page; shape: Shape }) {
  const { x, y } = pinOnPage(page, shape);
  // Absent fields stand for no turn and a pin in the middle, the same defaults that `turnTo` and
  // `setPinPlace` use.
  const { w, h, angle = 0, locX = 0.5, locY = 0.5 } = shape;
  // Without a match `find` gives undefined, and the empty array lets the default step in: `locX`
  // 0.25 shows as Custom.
  const [place = CUSTOM] = PIN_PLACES.find(([, px, py]) => isNear(px, locX) && isNear(py, locY)) ?? [];
  const setPlace = (name: string) => {
    // The lookup must succeed, since undefined cannot be destructured. Custom has no entry and
    // must therefore never get here.
    const [, toX, toY] = PIN_PLACES.find(other => other[0] === name)!;
    edit('Pin Position', setPinPlace(toX, toY));
  };
  const names = PIN_PLACES.map(([name]) => name);
  // A side is locked when no selected shape may change it; a single one that may keeps the field
  // open.
  const isFixed = (side: 'w' | 'h') => !store.selShapes.some(each => maySize(each, side));
  return (
    <>
      <LengthRow label="X" value={x} onChange={to => edit('Move', movePin({ x: to }))} />
      <LengthRow label="Y" value={page.h - y} onChange={to => edit('Move', movePin({ y: page.h - to }))} />
      <LengthRow
        label="Width"
        value={w}
        above={0}
        disabled={isFixed('w')}
        onChange={to => edit('Width', resizeTo({ w: to }))}
      />
      <LengthRow
        label="Height"
        value={h}
        above={0}
        disabled={isFixed('h')}
        onChange={to => edit('Height', resizeTo({ h: to }))}
      />
      <Checkbox
        label="Keep proportions"
        checked={keepsProportions(shape)}
        disabled={shape.prot?.aspect}
        onChange={keeps => edit('Keep Proportions', keepProportions(keeps))}
        testid="size-proportions"
      />
      <AngleRow value={angle} onChange={to => edit('Rotate', turnTo(to))} />
      <FormRow label="Pin Pos">
        <Select
          value={place}
          options={(place === CUSTOM ? [...names, CUSTOM] : names).map(name => [name, name] as const)}
          isOff={name => name === CUSTOM}
          onChange={setPlace}
          width="100%"
          testid="size-Pin Pos"
        />
      </FormRow>
    </>
  );
}

/**
 * The angle is locked while a connector chooses its own starting side, because a new route could
 * begin elsewhere and end up at another angle.
 */
function LineRows({ page, line }: { page: Page; line: Shape }) {
  const ends = lineEnds(page, line);
  return (
    <>
      {(['begin', 'end'] as const).map(end => {
        const name = end === 'begin' ? 'Begin' : 'End';
        const { x, y } = ends[end];
        // Two rows per end come back as an array, so they need keys that differ, such as `beginx`
        // and `beginy`. Each passes just its own coordinate, and `moveEnd` keeps the other.
        return [
          <LengthRow
            key={`${end}x`}
            label={`${name} X`}
            value={x}
            onChange={to => edit(`${name} X`, moveEnd(end, { x: to }))}
          />,
          <LengthRow
            key={`${end}y`}
            label={`${name} Y`}
            value={page.h - y}
            onChange={to => edit(`${name} Y`, moveEnd(end, { y: page.h - to }))}
          />,
        ];
      })}
      <LengthRow label="Length" value={routeLength(line)} above={0} onChange={to => edit('Length', setLength(to))} />
      <AngleRow
        value={lineAngle(ends)}
        disabled={choosesBegin(line)}
        onChange={to => edit('Angle', setLineAngle(to))}
      />
    </>
  );
}

function SizePosPane() {
  const page = useStoreValue(store => store.docPage);
  const shape = useStoreValue(store => store.primary);
  return (
    <TaskPane id="sizePos" title="Size & Position">
      {!shape && <p class="pane-hint">Select a shape to see its size and position.</p>}
      {shape && (
        // Each shape has fields of its own, so that nothing typed for one is taken for another.
        <div key={shape.id} class="pane-form">
          {shape.kind === 'line' ? <LineRows page={page} line={shape} /> : <BoxRows page={page} shape={shape} />}
          <p class="pane-hint">Type lengths with units or sums, such as 3 ft 6 in or 2 in + 5 mm.</p>
        </div>
      )}
    </TaskPane>
  );
}

registerPane({ id: 'sizePos', title: 'Size & Position', icon: 'sizePos', view: SizePosPane });
