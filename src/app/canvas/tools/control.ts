import { intoBox, intoFrame } from '../../core/model/frame.ts';
import { dragPresetHandle } from '../../core/presets/handle.ts';
import { store } from '../../core/store/store.ts';
import { adjustsOf, geomOf } from '../../core/style/geometry.ts';
import type { ControlHandle, Page, Point, Shape } from '../../core/types/index.ts';
import { dimHandleEdit, isDimension } from '../../render/dimension/dimension.ts';
import { dragBaseDoc, dragBasePage } from '../gesture/drag.ts';
import type { Drag, Keys } from '../gesture/entry-points.ts';
import { busGluePoint, isNetBus, plainShapeAt } from '../snap/bus.ts';
import { snapPoint } from '../snap/snap-point.ts';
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
    if (!shape.controls) this.adjust(shape, inBox(q));
    else if (control && isNetBus(shape)) this.tap(page, shape, q, inBox);
    else if (control) {
      const p = inBox(keys.altKey ? q : snapPoint(page, q, { exclude: new Set([shape.id]) }));
      this.place(shape, control, { x: p.x, y: shape.h - p.y });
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

  /** The tap of a network bus leads to the shape under the pointer. */
  private tap(page: Page, bus: Shape, q: Point, inBox: (p: Point) => Point): void {
    const target = plainShapeAt(page, q, bus);
    const free = inBox(q);
    const { x, y } = target ? busGluePoint(dragBaseDoc(), page, bus, target) : { x: free.x, y: bus.h - free.y };
    store.preview((_doc, draft) => {
      const control = draft.shapes[this.id]!.controls![this.index]!;
      Object.assign(control, { x, y });
      if (target) control.glue = { shape: target.id };
      else if (control.glue) delete control.glue;
    });
  }

  private place(shape: Shape, control: ControlHandle, p: Point): void {
    const axes = (['x', 'y'] as const).flatMap(axis => {
      const cell = `Controls.${control.name}.${axis.toUpperCase()}`;
      const behaviour = control[`${axis}Con`] ?? 0;
      const old = shape.fx?.[cell];
      if (HELD.has(behaviour) || isGuarded(old)) return [];
      const [size, name] = axis === 'x' ? ([shape.w, 'Width'] as const) : ([shape.h, 'Height'] as const);
      return { axis, cell, formula: controlFormula(behaviour, p[axis], size, name, old) };
    });
    store.preview((_doc, draft) => {
      const target = draft.shapes[this.id]!;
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
    const onPage = keys.altKey ? q : snapPoint(page, q, { exclude: new Set([line.id]) });
    const p = intoFrame(page, line, onPage);
    const dim = dimHandleEdit(line, this.index, p);
    store.preview((_doc, draft) => {
      draft.shapes[this.id]!.sol!.dim = dim;
    });
  }

  drop(): void {
    store.commitPreview('Move Dimension');
  }
}
