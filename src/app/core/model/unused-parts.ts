import type { Doc, Shape } from '../types/index.ts';

interface Unused {
  masters: string[];
  assets: string[];
  dataGraphics: string[];
}

/**
 * Ids of what the document keeps but no shape shows. With `keepsMasters` the pictures and data graphics of all masters
 * are in use.
 */
export function unusedParts(doc: Doc, { keepsMasters = false } = {}): Unused {
  const used = new Set<string>();
  let solutions = '';
  const useMaster = (id: string | undefined) => {
    if (!id || used.has(id)) return;
    used.add(id);
    if (Object.hasOwn(doc.masters, id)) doc.masters[id]!.shapes?.forEach(useShape);
  };
  const useShape = ({ master, image, dg, sol }: Shape) => {
    useMaster(master);
    for (const id of [image?.asset, dg]) if (id) used.add(id);
    if (sol) solutions += JSON.stringify(sol);
  };
  if (keepsMasters) Object.keys(doc.masters).forEach(useMaster);
  for (const { shapes, masterEdit } of doc.pages) {
    useMaster(masterEdit);
    Object.values(shapes).forEach(useShape);
  }
  // Diagram types keep ids of pictures and data graphics in records of their own.
  const isUnused = (id: string) => !used.has(id) && !solutions.includes(JSON.stringify(id));
  return {
    masters: Object.keys(doc.masters).filter(id => !used.has(id)),
    assets: Object.keys(doc.assets).filter(isUnused),
    dataGraphics: Object.keys(doc.dataGraphics).filter(isUnused),
  };
}
