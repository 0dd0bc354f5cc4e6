/*
 * Registers the writers of two Visio formats on import: a template from the whole document, and a
 * stencil from its masters.
 */
import { store } from '../../core/store/store.ts';
import { tellLeftOut } from '../../files/commands/left-out.ts';
import { visioFile } from '../../files/visio/export-vsdx.ts';
import { exportVssx } from '../../files/visio/export-vssx.ts';
import { writesTheme } from '../../files/visio/writes-theme.ts';
import { withCutPictures } from '../../render/cut-pictures.ts';
import { registerExport } from '../export/export-types.ts';

registerExport('vstx', {
  async write({ doc }) {
    const cut = await withCutPictures(doc, doc.pages);
    // Pages come from the copy with cut pictures, whereas the theme is decided by the document
    // itself.
    const { bytes, leftOut } = await visioFile(cut.doc, { kind: 'template', theme: writesTheme(doc) });
    tellLeftOut(leftOut);
    return bytes;
  },
});

registerExport('vssx', {
  write({ doc }) {
    const masters = Object.values(doc.masters);
    // Without masters, the user gets a message and null stands for no file.
    if (masters.length) return exportVssx(masters, doc);
    store.showToast('The Document Stencil is empty: drop or make a master first.', 'error');
    return null;
  },
});
