/*
 * Registers BPMN at load time as a file reader and as two commands. Export writes the shown page
 * alone and then reports what was lost, while import just picks a path and hands it to `openPath`.
 */
import { shownPage } from '../../core/model/shown-page.ts';
import { store } from '../../core/store/store.ts';
import { openPath } from '../../files/commands/open.ts';
import { readers } from '../../files/readers.ts';
import { bridge } from '../../lib/bridge.ts';
import { decodeText } from '../../lib/decode-text.ts';
import { BPMN_NS } from '../../lib/namespaces.ts';
import { def } from '../../ui/commands.ts';
import { saveFile } from '../../ui/save-file.ts';
import { baseName } from '../../ui/selection.ts';
import { bpmnToDoc } from './bpmn-to-doc.ts';
import { bpmnXml } from './bpmn-xml.ts';
import { lossOf, pagesLeftOut } from './written.ts';

const BPMN_FILES = { name: 'BPMN 2.0 XML', extensions: ['bpmn', 'xml'] };

// Other notations have a root of the same name. A file that is BPMN only by its name is told why it isn't.
readers.add(
  {
    // The extension `bpmn` is enough by itself; with another, such as `xml`, both the root and the
    // namespace must fit.
    takes: ({ root, start, ext }) => ext === 'bpmn' || (root === 'definitions' && start.includes(BPMN_NS)),
    // The spread stands first, so `format` and `asCopy` win over fields of the same name.
    read: ({ bytes, name }) => ({ ...bpmnToDoc(decodeText(bytes), name), format: 'orvandel', asCopy: true }),
  },
  'last',
);

def('exportBpmnXml', {
  label: 'Export BPMN XML',
  icon: 'bpmn',
  tip: 'Export the process as BPMN 2.0 XML.',
  run: async () => {
    const { doc } = store;
    // Taken once, before the wait for saving, so the losses told afterwards belong to the page
    // that was written.
    const page = shownPage(store.docPage);
    const xml = bpmnXml(page);
    if (xml === undefined) return store.showToast('There are no process shapes on this page.');
    if (!(await saveFile(`${baseName()}.bpmn`, xml, BPMN_FILES))) return;
    // Parts with nothing to say are filtered out, which leaves no stray spaces.
    const said = ['Exported BPMN 2.0 XML.', lossOf(page), pagesLeftOut(doc.pages, page)];
    store.showToast(said.filter(Boolean).join(' '));
  },
});

def('importBpmnXml', {
  label: 'Import BPMN XML',
  icon: 'open',
  tip: 'Open a BPMN 2.0 file from another modeler as a BPMN drawing.',
  run: async () => {
    // Without a bridge the path is undefined, and nothing opens.
    const path = await bridge?.openDialog({ title: 'Import BPMN XML', filters: [BPMN_FILES] });
    if (path) await openPath(path);
  },
});
