import { store } from '../../core/store/store.ts';
import type { Doc, Shape } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';
import { ask, info } from '../../ui/message.ts';

interface Unused {
  masters: string[];
  assets: string[];
  dataGraphics: string[];
}

/** Ids of what the document keeps but no shape shows. */
function unusedParts(doc: Doc): Unused {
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

const counted = ({ length }: string[], noun: string) => `${length} unused ${noun}${length === 1 ? '' : 's'}`;

def('reduceFileSize', {
  label: 'Reduce File Size',
  icon: 'minimize',
  run: async () => {
    const { masters, assets, dataGraphics } = unusedParts(store.doc);
    if (!masters.length && !assets.length && !dataGraphics.length) {
      return info('Nothing to remove.', 'Every master, picture and data graphic in this drawing is in use.');
    }
    const parts = `${counted(masters, 'master shape')}, ${counted(assets, 'picture')}`;
    const answer = await ask('Reduce file size?', `Remove ${parts} and ${counted(dataGraphics, 'data graphic')}?`);
    if (answer !== 0) return;
    // Looked for again: the drawing may have changed while the question stood.
    const unused = unusedParts(store.doc);
    store.execDoc('Reduce File Size', doc => {
      for (const part of ['masters', 'assets', 'dataGraphics'] as const) {
        for (const id of unused[part]) delete doc[part][id];
      }
    });
  },
});
