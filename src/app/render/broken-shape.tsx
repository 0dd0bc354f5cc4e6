/*
 * Stands in when drawing a shape fails: it logs the error once for each shape record and returns a
 * dashed box that keeps the shape's id and place.
 */
import type { VNode } from 'preact';
import { svgMatrix, translateMatrix } from '../core/geometry/matrix.ts';
import { pointsBounds } from '../core/geometry/rect.ts';
import { localMatrix, routePoints } from '../core/model/frame.ts';
import type { Shape } from '../core/types/index.ts';

/**
 * Goes by record, not by id, so a new record of the same shape is reported again.
 */
const told = new WeakSet<Shape>();

/** A crossed box in the place of a shape that can't be drawn. */
export function brokenShape(shape: Shape, error: unknown): VNode {
  if (!told.has(shape)) console.error(`The shape ${shape.id} can't be drawn`, error);
  told.add(shape);
  const box = shape.kind === 'line' ? pointsBounds(routePoints(shape)) : shape;
  const matrix = shape.kind === 'line' ? translateMatrix(box.x, box.y) : localMatrix(shape);
  // A level or upright line has a box without height or width; 0.1 keeps the cross visible.
  const w = Math.max(0.1, box.w);
  const h = Math.max(0.1, box.h);
  return (
    <g class="shp broken" data-sid={shape.id} transform={svgMatrix(matrix)}>
      <title>This shape can't be drawn.</title>
      <path
        d={`M0 0h${w}v${h}h${-w}zl${w} ${h}M${w} 0L0 ${h}`}
        fill="#fff4f4"
        stroke="#c00000"
        stroke-width={0.02}
        stroke-dasharray="0.08 0.05"
      />
    </g>
  );
}
