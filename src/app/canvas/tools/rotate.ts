/*
 * Turns the selected shapes by the angle that the pointer has gone around a pivot since the press.
 * Each move starts from the page of `dragBasePage` and shows a preview, which `drop` commits.
 */
import { apply } from '../../core/geometry/matrix.ts';
import { centerOf, pointsBounds } from '../../core/geometry/rect.ts';
import { cornerPoints, parentMatrix } from '../../core/model/frame.ts';
import { shownAngle } from '../../core/model/shown-angle.ts';
import { rotateShapes } from '../../core/pages/turn.ts';
import type { Drag, Keys } from '../../core/registries/canvas.ts';
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { dragBasePage } from '../gesture/drag.ts';
import { overlay } from '../gesture/feedback.ts';

/** Degrees within which a turn jumps to a right angle. */
const MAGNET = 3;

/**
 * The page's y runs down, so the difference is reversed: a point straight above gives 90, and
 * angles grow counterclockwise.
 */
const angleOf = (from: Point, to: Point) => (Math.atan2(from.y - to.y, to.x - from.x) * 180) / Math.PI;

export class RotateDrag implements Drag {
  readonly kind = 'rotate';
  private readonly ids = store.sel;

  constructor(private readonly start: Point) {}

  move(q: Point, keys: Keys): void {
    const page = dragBasePage();
    const shapes = this.ids.flatMap(id => page.shapes[id] ?? []);
    const [first] = shapes;
    if (!first) return;
    const single = shapes.length === 1 && first.kind !== 'line' ? first : undefined;
    const pivot = single
      ? apply(parentMatrix(page, single), single)
      : centerOf(pointsBounds(shapes.flatMap(shape => cornerPoints(page, shape))));
    const before = single?.angle ?? 0;
    // Only the change of direction counts, so the shape doesn't jump to the pointer wherever it
    // was taken hold of.
    const turned = before + angleOf(pivot, q) - angleOf(pivot, this.start);
    const angle = keys.shiftKey ? Math.round(turned / 15) * 15 : nearRightAngle(turned);
    // Of several, some may stay upright: the others turn about their own middle.
    store.preview((_doc, draft) => rotateShapes(draft, this.ids, angle - before, single && pivot));
    overlay.angle = shownAngle(store.docPage, store.docPage.shapes[first.id]!);
  }

  drop(): void {
    store.commitPreview('Rotate');
  }
}

/**
 * Rounds to whole degrees first: 87.6 becomes 88, which is 2 from 90 and jumps there; 87.4 becomes
 * 87, which is 3 away and stays.
 */
function nearRightAngle(degrees: number): number {
  const whole = Math.round(degrees);
  const right = Math.round(whole / 90) * 90;
  return Math.abs(whole - right) < MAGNET ? right : whole;
}
