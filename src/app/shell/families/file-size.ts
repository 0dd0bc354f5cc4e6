/*
 * Registers a command that deletes the masters, pictures and data graphics that unusedParts
 * reports for the document. A first search gives the counts for the question, and a second one,
 * after the answer, gives the ids that one named document step deletes.
 */
import { unusedParts } from '../../core/model/unused-parts.ts';
import { store } from '../../core/store/store.ts';
import { def } from '../../ui/commands.ts';
import { ask, info } from '../../ui/message.ts';

/**
 * Only a length of 1 drops the s: no pictures read “0 unused pictures”, one reads “1 unused
 * picture”.
 */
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
    // Any answer but 0 leaves the document as it is.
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
