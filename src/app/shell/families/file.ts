/*
 * Registers the commands that open the pages of the file view, export the drawing, mail it and
 * save it as a template. The commands read the current document from the shared store when they
 * run. Both mail commands first need a file on disk, from saving or from the PDF export, and then
 * hand its path to one helper. Saving a template turns the document into bytes and writes them to
 * the path that the user chose.
 */
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { exportAs } from '../../exchange/export/export-as.ts';
import { canExport } from '../../exchange/export/export-types.ts';
import { besideNote, countBeside } from '../../exchange/print/drawn-areas.ts';
import { tellLeftOut } from '../../files/commands/left-out.ts';
import { save } from '../../files/commands/save.ts';
import { visioFile } from '../../files/visio/export-vsdx.ts';
import { writesTheme } from '../../files/visio/writes-theme.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { fromDisk, writeUserFile } from '../../lib/user-files.ts';
import { personalTemplatesFolder } from '../../library/templates/personal.ts';
import { stencilsAlong } from '../../library/user-stencils/stencils-along.ts';
import { def, util } from '../../ui/commands.ts';
import { baseName } from '../../ui/selection.ts';

// The File view

const showFileView = (page: string) => () => store.set('backstage', page);

// Print and Print Preview open the same page, so a change to that page reaches both commands.
def('print', { label: 'Print', icon: 'print', keys: 'Ctrl+P', search: 'header footer', run: showFileView('print') });
def('printPreview', { label: 'Print Preview', icon: 'print', run: showFileView('print') });
def('backstageInfo', { label: 'Info', icon: 'info', run: showFileView('info') });
def('fileOptions', {
  label: 'Options',
  icon: 'settings',
  search:
    'settings preferences dark mode theme user name customize ribbon toolbar autocorrect autosave updates undo levels',
  run: () => store.openDialog('options'),
});

// Export

for (const [id, type, icon] of [
  ['exportPdf', 'pdf', 'fileDown'],
  ['exportPng', 'png', 'fileImage'],
  ['exportSvg', 'svg', 'fileType'],
] as const) {
  const label = `Export as ${type.toUpperCase()}`;
  // The id, type and label belong to one turn of the loop, so each command keeps its own type for
  // the check and the export.
  def(id, { label, icon, search: `save as ${type}`, enabled: () => canExport(type), run: () => exportAs(type) });
}
def('exportSelection', {
  label: 'Export Selection as Picture',
  icon: 'fileImage',
  // A selection alone is not enough: the PNG export has to be possible as well.
  enabled: () => util.hasSel() && canExport('png'),
  run: () => exportAs('png', { selection: true }),
});

// Email

/** Mail programs take no files from others: the user drags the file from its folder into the new letter. */
async function startEmail(path: string, note = ''): Promise<void> {
  if (!bridge) return;
  // The folder is shown before the letter is opened, because a mailto address carries only the
  // subject and the text here, not the file.
  await bridge.showItem(path);
  // Both texts are encoded, since a & or ? in a file name would otherwise end the field or start
  // another one in the address.
  const subject = encodeURIComponent(baseName());
  const body = encodeURIComponent(`Attached: ${base(path)}`);
  await bridge.openExternal(`mailto:?subject=${subject}&body=${body}`);
  store.showToast(`Your mail app is opening. Attach the file from the folder that opened.${note}`);
}

def('emailDrawing', {
  label: 'Email the Drawing',
  icon: 'mail',
  search: 'share send',
  run: async () => {
    // A save that gives a falsy result ends the command, and so does a store without a path: there
    // would be no file to show.
    if ((await save()) && store.filePath) await startEmail(store.filePath);
  },
});

def('emailPdf', {
  label: 'Email as PDF',
  icon: 'mail',
  enabled: () => canExport('pdf'),
  run: async () => {
    // The mail waits for the export; without a path from it no folder or letter is opened.
    const path = await exportAs('pdf', { pdf: {} });
    if (!path) return;
    // Background pages are left out of the sum. With counts of 2 and 1 on two foreground pages,
    // beside is 3.
    const beside = store.doc.pages.filter(isForeground).reduce((sum, page) => sum + countBeside(store.doc, page), 0);
    // The note starts with a space because startEmail puts it right behind the full stop of its
    // message.
    await startEmail(path, beside > 0 ? ` ${besideNote(beside, "isn't in it", "aren't in it")}` : '');
  },
});

// Templates

def('saveAsTemplate', {
  label: 'Save as Template...',
  icon: 'fileDown',
  tip: 'Save this drawing as a template in your personal templates folder.',
  run: async () => {
    if (!bridge) return;
    const dir = await personalTemplatesFolder();
    // A folder that can't be made doesn't end the command: the rejection is swallowed and the
    // dialog still opens with that folder as its proposal.
    if (dir) await fromDisk(dir, bridge.mkdir(dir)).catch(() => {});
    const path = await bridge.saveDialog({
      title: 'Save as Template',
      name: `${baseName()}.vstx`,
      ...(dir && { dir }),
      filters: [{ name: 'Visio Template', extensions: ['vstx'] }],
    });
    // A dialog that gives no path ends the command before any bytes are made.
    if (!path) return;
    try {
      // The stencils are spread over a shallow copy of the document, so they go into the template
      // while store.doc keeps its own fields.
      const { bytes, leftOut } = await visioFile(
        { ...store.doc, ...stencilsAlong() },
        { kind: 'template', theme: writesTheme(store.doc), fileName: base(path) },
      );
      // The messages below wait for the write, so success is told only once the file is written.
      await writeUserFile(path, bytes);
      // What was left out is told in place of the success message, not in addition to it.
      if (leftOut.length) tellLeftOut(leftOut);
      else store.showToast(`Saved the template ${base(path)}.`);
    } catch (error) {
      // Failures of making the bytes and of writing them both end here as an error message.
      store.showToast(`Couldn't save the template: ${reasonOf(error)}`, 'error');
    }
  },
});
