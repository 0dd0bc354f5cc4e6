/*
 * Flattens a group into a list of parts that are placed and sized as fractions of the group's box,
 * so that they no longer depend on where the group stands or how large it is.
 */
import { apply, invertMatrix } from '../../core/geometry/matrix.ts';
import { worldMatrix } from '../../core/model/frame.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { frameStance, stanceInto, stanceOutOf } from '../../core/pages/stance.ts';
import { geomOf, masterOf } from '../../core/style/geometry.ts';
import type { Doc, MasterPart, Page, Shape } from '../../core/types/index.ts';

/** The shapes in a group, those of inner groups included, as parts of a master; connectors are left out. */
export function masterParts(doc: Doc, page: Page, group: Shape): MasterPart[] {
  const toBox = invertMatrix(worldMatrix(page, group));
  const stance = stanceOutOf(frameStance(page, group), group);
  return leaves(page, group).map(shape => {
    const master = masterOf(doc, shape);
    // The middle goes through world coordinates into the group's box: at 1 in a group 4 wide, x
    // becomes 0.25.
    const center = apply(toBox, apply(worldMatrix(page, shape), { x: shape.w / 2, y: shape.h / 2 }));
    const { angle } = stanceInto(stance, stanceOutOf(frameStance(page, shape), shape));
    // A master's value stands in only where the shape's own is undefined.
    const { style = master?.style, quick = master?.quick, beh = master?.beh, adj = master?.adj } = shape;
    const text = plainTextOf(shape);
    return {
      x: center.x / (group.w || 1),
      y: center.y / (group.h || 1),
      w: shape.w / (group.w || 1),
      h: shape.h / (group.h || 1),
      geom: geomOf(doc, shape),
      ...(style && { style }),
      ...(quick && { quick }),
      ...(beh && { beh }),
      ...(adj && { adj }),
      ...(angle && { angle }),
      ...(text && { text }),
    };
  });
}

function leaves(page: Page, group: Shape): Shape[] {
  return (group.children ?? []).flatMap(id => {
    const shape = page.shapes[id];
    if (!shape || shape.kind === 'line') return [];
    // An inner group gives its leaves and no part of its own.
    return shape.kind === 'group' ? leaves(page, shape) : shape;
  });
}
