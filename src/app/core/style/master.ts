import { builtinMaster } from '../catalogue/catalogue.ts';
import { presetDefaults } from '../presets/geometry.ts';
import type { Doc, Geom, Master, Shape, Style } from '../types/index.ts';
import { plain } from '../update.ts';

/** The master that a shape names: the document's copy, else the built-in one. A plain record, also during an edit. */
export function masterOf(doc: Doc, shape: Shape): Master | undefined {
  if (!shape.master) return undefined;
  return Object.hasOwn(doc.masters, shape.master) ? plain(doc.masters[shape.master]) : builtinMaster(shape.master);
}

/** The master's style for a shape of that width: tabs stand at the columns of a drawn table, which spread with it. */
export function styleAtWidth({ style, geom, w = 0 }: Partial<Master>, width: number): Style | undefined {
  const tabs = style?.para?.tabs;
  if (!tabs?.length || geom?.t !== 'gen' || width === w || !(w > 0 && width > 0)) return style;
  return { ...style, para: { ...style!.para, tabs: tabs.map(tab => ({ ...tab, pos: (tab.pos * width) / w })) } };
}

/** The shape's own geometry, else its master's; without either a group draws nothing and any other shape a rectangle. */
export function geomOf(doc: Doc, shape: Shape, master = masterOf(doc, shape)): Geom {
  return shape.geom ?? master?.geom ?? (shape.kind === 'group' ? { t: 'none' } : { t: 'preset', p: 'rect' });
}

/** The adjust values of a preset shape, its defaults included; of any other geometry none. */
export function adjustsOf(doc: Doc, shape: Shape): Record<string, number> {
  const geom = geomOf(doc, shape);
  return geom.t === 'preset' ? { ...presetDefaults(geom.p), ...masterOf(doc, shape)?.adj, ...shape.adj } : {};
}
