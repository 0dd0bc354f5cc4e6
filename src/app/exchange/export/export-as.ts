/*
 * Takes an export from its type to a saved file and a toast. Types that are saved go to `saveAs`;
 * for the others a registered writer may first ask for options, then makes the contents, which
 * `saveFile` stores. Dialogs call `exportAs` again with the options filled in.
 */
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { enterTyped } from '../../files/commands/enter-typed.ts';
import { saveAs } from '../../files/commands/save.ts';
import { asFileName, base } from '../../lib/file-name.ts';
import { nextPicture } from '../../lib/next-picture.ts';
import { reasonOf } from '../../lib/reason.ts';
import type { ExportArea } from '../../render/page-svg.tsx';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { besideNote, countBeside } from '../print/drawn-areas.ts';
import { offerWholePages } from '../print/whole-pages.ts';
import type { ExportOptions } from './export-options.ts';
import { EXPORT_TYPES, type ExportJob, exportWriter, isSaved } from './export-types.ts';

/**
 * Exports the drawing as a file of a type such as "pdf" or "png". Gives its path, or null when no file was written: a
 * dialog asks for options first, the user cancelled, or it failed, which the user was told.
 */
export async function exportAs(type: string, options: ExportOptions = {}): Promise<string | null> {
  if (isSaved(type)) return (await saveAs(type)) ? store.filePath : null;
  const about = EXPORT_TYPES.find(({ id }) => id === type);
  const writer = exportWriter(type);
  if (!about || !writer) return null;
  const question = options.ask === false ? undefined : writer.asks?.(options);
  if (question) {
    store.openDialog(question.dialog, question.props);
    return null;
  }
  enterTyped();
  // With nothing selected, a wish for the selection falls back to the whole page.
  const chosen = options.selection && store.sel.length ? { area: 'selection' as const, ids: [...store.sel] } : {};
  const shown = writer.shows?.({ doc: store.doc, page: store.docPage, area: chosen, options }) ?? [];
  if (options.ask !== false && !(await offerWholePages(shown))) return null;
  // Read from the store only now, since the document may have changed during the wait above.
  const { doc, docPage: page } = store;
  const area: ExportArea = chosen;
  const isOneOfMany = writer.onePage && doc.pages.filter(isForeground).length > 1;
  const name = asFileName(isOneOfMany ? `${baseName()} - ${page.name}` : baseName());
  try {
    store.set('status', 'Exporting...');
    await nextPicture();
    const job: ExportJob = { doc, page, area, options };
    const file = await writer.write(job);
    store.set('status', '');
    // The writer has already told the user why there is nothing to save.
    if (file === null) return null;
    const path = await saveFile(`${name}.${about.ext}`, file, { name: about.name, extensions: [about.ext] });
    if (!path) return null;
    // Counted after saving, so a cancelled export says nothing of shapes left out.
    const beside = (writer.shows?.(job) ?? []).reduce((sum, page) => sum + countBeside(doc, page), 0);
    const notes = [
      `Exported ${base(path)}.`,
      ...(beside > 0 ? [besideNote(beside, "isn't in it", "aren't in it")] : []),
      ...((await writer.notes?.(job)) ?? []),
    ];
    store.showToast(notes.join(' '));
    writer.saved?.(path, job);
    return path;
  } catch (error) {
    // The error may have come before the status was emptied, which would leave "Exporting..."
    // standing.
    store.set('status', '');
    store.showToast(`Export failed: ${reasonOf(error)}`, 'error');
    return null;
  }
}
