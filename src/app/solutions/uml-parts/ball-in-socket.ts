import { apply } from '../../core/geometry/matrix.ts';
import { pointDistance } from '../../core/geometry/rect.ts';
import { idsOfKind } from '../../core/model/found-on-page.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { endRules } from '../../core/registries/rules.ts';
import type { Page, Point, Shape } from '../../core/types/index.ts';
import { isInterface } from './standing.ts';

const interfacesOf = idsOfKind(isInterface);

/** The connection point of an interface at the end of its stem; the other one is at its ball or socket. */
const STEM = 0;

/** Inches between the ends of a ball and the socket round it. */
const JOINED = 0.25;

const headOf = (page: Page, shape: Shape): Point => apply(worldMatrix(page, shape), { x: shape.w, y: shape.h / 2 });

/** Where a ball lies in a socket, lines lead to the stems: at the head they would run through both. */
endRules.push((page, _, shape, point) => {
  if (point === STEM || !isInterface(shape)) return true;
  const head = headOf(page, shape);
  return !interfacesOf(page).some(id => {
    const other = page.shapes[id];
    return other && other.master !== shape.master && pointDistance(headOf(page, other), head) < JOINED;
  });
});
