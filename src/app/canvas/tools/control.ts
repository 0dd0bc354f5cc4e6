/*
 * Moves the handles of shapes: control handles, handles that adjust a preset outline, and those of
 * dimension lines. Each move reads the shape from the base page of the drag, works out a position
 * in the shape's own coordinates and previews it; drop commits the preview as one edit. Control
 * handles also get new cell formulas, unless a registered rule has placed them.
 */
import { controlPlace } from '../../core/model/control-place.ts';
import { intoBox, intoFrame } from '../../core/model/frame.ts';
import { dragPresetHandle } from '../../core/presets/handle.ts';
import { controlRules, type Drag, type Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import { adjustsOf, geomOf } from '../../core/style/geometry.ts';
import type { ControlHandle, Page, Point, Shape } from '../../core/types/index.ts';
import { type DimensionLine, dimHandleEdit, isDimension } from '../../render/dimension/dimension.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import { cornerAcross } from '../snap/corner-across.ts';
import { snapPoint, snapReach } from '../snap/snap-point.ts';
import { faceAcross } from '../snap/wall-faces.ts';
import { controlFormula, isGuarded } from './control-formula.ts';

/** Behaviours of a control handle that hold it on an axis. */
const HELD = new Set([1, 6]);

/** Drags a control handle of a shape, or a handle that adjusts its outline. */
export class ControlDrag implements Drag {
  readonly kind = 'control';

  constructor(
    private readonly id: string,
    private readonly index: number,
  ) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const shape = page.shapes[this.id];
    if (!shape || shape.kind === 'line') return;
    const control = shape.controls?.[this.index];
    const inBox = (p: Point) => intoBox(page, shape, p);
    // A shape with a `controls` list, even an empty one, doesn't fall back to its outline's
    // handles, because the index then counts in that list.
    if (!shape.controls) this.adjust(shape, inBox(q));
    else if (control) {
      // Rules get the pointer unsnapped, and the first answer in registry order wins. Snapping is
      // wrapped in a function so that it runs only when no rule has answered.
      const own = controlRules.map(rule => rule(dragBaseDoc(), page, shape, q)).find(answer => answer !== undefined);
      const p = () => inBox(keys.altKey ? q : snapPoint(page, q, { exclude: new Set([shape.id]) }));
      if (own) this.put(own);
      else this.place(shape, control, controlPlace(shape, p()));
    }
  }

  private adjust(shape: Shape, p: Point): void {
    const doc = dragBaseDoc();
    const geom = geomOf(doc, shape);
    if (geom.t !== 'preset') return;
    const adj = dragPresetHandle(geom.p, shape.w, shape.h, adjustsOf(doc, shape), this.index, p);
    store.preview((_doc, draft) => {
      draft.shapes[this.id]!.adj = { ...adj };
    });
  }

  private put(control: Pick<ControlHandle, 'x' | 'y' | 'glue'>): void {
    store.preview((_doc, draft) => {
      // The old glue is removed before merging, so a rule that answers without `glue` detaches the
      // handle.
      const { glue: _, ...old } = draft.shapes[this.id]!.controls![this.index]!;
      draft.shapes[this.id]!.controls![this.index] = { ...old, ...control };
    });
  }

  private place(shape: Shape, control: ControlHandle, p: Point): void {
    // An axis that is held or guarded drops out here and keeps both its value and its formula,
    // while the other may still move.
    const axes = (['x', 'y'] as const).flatMap(axis => {
      const cell = `Controls.${control.name}.${axis.toUpperCase()}`;
      const behaviour = control[`${axis}Con`] ?? 0;
      const old = shape.fx?.[cell];
      if (HELD.has(behaviour) || isGuarded(old)) return [];
      const [size, name] = axis === 'x' ? ([shape.w, 'Width'] as const) : ([shape.h, 'Height'] as const);
      // With behaviour 0, a handle at 1 in a width of 4 gets `Width*0.25`; with behaviour 3 it
      // gets `Width*0.5-1 in`.
      return { axis, cell, formula: controlFormula(behaviour, p[axis], size, name, old) };
    });
    store.preview((_doc, draft) => {
      const target = draft.shapes[this.id]!;
      // Value and formula are written together, so that the cell's formula matches the place where
      // the handle is shown.
      for (const { axis, cell, formula } of axes) {
        target.controls![this.index]![axis] = p[axis];
        target.fx = { ...target.fx, [cell]: formula };
      }
    });
  }

  drop(): void {
    store.commitPreview('Adjust Shape');
  }
}

/** Moves a dimension line away from what it measures. */
export class DimensionDrag implements Drag {
  readonly kind = 'control';

  constructor(
    private readonly id: string,
    private readonly index: number,
  ) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const line = page.shapes[this.id];
    if (!isDimension(line)) return;
    // Snapping works in page coordinates, so it has to come before the conversion into the line's
    // frame.
    const onPage = keys.altKey ? q : this.snapped(page, line, q);
    const p = intoFrame(page, line, onPage);
    const dim = dimHandleEdit(line, this.index, p);
    store.preview((_doc, draft) => {
      draft.shapes[this.id]!.sol!.dim = dim;
    });
  }

  /** The points of a baseline measure the faces of walls, and corners and middles of parts, which may be far from their handles. */
  private snapped(page: Page, line: DimensionLine, q: Point): Point {
    const { kind, axis = 'x' } = line.sol.dim;
    // Index 0 of a baseline is not a measuring point, and a line with a parent is left to ordinary
    // snapping, too.
    const isPoint = kind === 'baseline' && this.index > 0 && line.parent === undefined && store.view.snap;
    const [place, reach] = [q[axis], snapReach()];
    // A wall face within reach wins over a corner or middle of a part.
    const at = isPoint
      ? (faceAcross(page, axis, place, reach) ?? cornerAcross(dragBaseDoc(), page, line, axis, place, reach))
      : undefined;
    // Only the measured axis is replaced; along the other one the handle follows the pointer.
    if (at !== undefined) return { ...q, [axis]: at };
    // The empty object is truthy, so angles and arcs still pass `measures`, only without an axis;
    // other kinds leave the option out.
    const measures = isPoint ? { axis } : kind === 'angle' || kind === 'arc' ? {} : undefined;
    return snapPoint(page, q, { exclude: new Set([line.id]), ...(measures && { measures }) });
  }

  drop(): void {
    store.commitPreview('Move Dimension');
  }
}
