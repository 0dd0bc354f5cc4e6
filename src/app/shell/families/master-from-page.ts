import { centerOf } from '../../core/geometry/rect.ts';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { descendants } from '../../core/model/tree.ts';
import { boundsOfIds } from '../../core/pages/bounds.ts';
import { geomOf } from '../../core/style/geometry.ts';
import type { Doc, Master, Page, Shape } from '../../core/types/index.ts';
import { deepCopy } from '../../core/update.ts';
import { masterParts } from '../../library/user-stencils/master-parts.ts';

/** The master that is drawn on a page for editing it. What can't be drawn there stays as in the old master. */
export function masterFromPage(doc: Doc, page: Page, old: Master): Master {
  const drawn = page.root.flatMap(id => page.shapes[id] ?? []).filter(shape => shape.kind !== 'guide');
  const [first, ...others] = drawn;
  if (!first) return deepCopy(old);
  if (others.length || first.kind === 'group') return deepCopy(fromSeveral(doc, page, drawn, old));
  const { sub: _, ...rest } = old;
  return deepCopy({ ...rest, ...(first.kind === 'line' ? ofLine(first, old) : ofShape(doc, first, old)) });
}

const textFrom = (shape: Shape) => plainTextOf(shape) || undefined;

const ofLine = (line: Shape, old: Master): Partial<Master> => ({
  kind: 'line',
  style: line.style,
  text: textFrom(line),
  conn: { ...old.conn, route: line.conn?.route, dynamic: line.conn?.dynamic },
});

function ofShape(doc: Doc, shape: Shape, old: Master): Partial<Master> {
  const { w, h, adj, style, quick, beh, data, fx, user, cells, actions, events, conns, textBlock: block } = shape;
  return {
    kind: shape.image || shape.kind === 'image' ? 'image' : 'shape',
    geom: shape.geom || shape.master ? geomOf(doc, shape) : old.geom,
    text: textFrom(shape),
    ...{ w, h, adj, style, quick, beh, data, fx, user, cells, actions, events },
    ...(conns?.length && { conns }),
    ...(block && { textRect: [block.x, block.y, block.x + block.w, block.y + block.h] }),
  };
}

/** A master of parts, one for each shape in the groups; lines can't be parts. */
function fromSeveral(doc: Doc, page: Page, drawn: readonly Shape[], old: Master): Master {
  const parts = drawn
    .flatMap(({ id }) => [id, ...descendants(page, id)])
    .filter(id => page.shapes[id]?.kind !== 'line' && page.shapes[id]?.kind !== 'group');
  const box = boundsOfIds(page, parts);
  if (!box?.w || !box.h) return old;
  const { w, h } = box;
  const frame: Shape = { id: '', kind: 'group', name: '', ...centerOf(box), w, h, children: drawn.map(({ id }) => id) };
  return { ...old, kind: 'shape', w, h, geom: { t: 'none' }, sub: masterParts(doc, page, frame) };
}
