import { expect, test } from 'vitest';
import type { SaveDialogOptions } from '../../../host/bridge.ts';
import { plainTextOf, textOf } from '../core/model/rich-text.ts';
import { store } from '../core/store/store.ts';
import { deepCopy } from '../core/update.ts';
import { exportAs } from '../exchange/export/export-as.ts';
import { setBridge } from '../lib/bridge.ts';
import { gunzip, readZip, textOfBytes } from '../lib/zip.ts';
import { templateById } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { C, run } from '../ui/commands.ts';
import '../program.ts';

const SECRET = 'zx4711';

/** All that a file says, packed or not. */
function wordsIn(data: string | Uint8Array): string {
  if (typeof data === 'string') return data;
  // 0x1f is the first byte of gzip data, as in an svgz file.
  if (data[0] === 0x1f) return textOfBytes(gunzip(data));
  // A zip starts with the letters PK. Its parts go through this function again, so an archive
  // within an archive is searched as well.
  const isZip = data[0] === 0x50 && data[1] === 0x4b;
  // Metafiles have letters of two bytes.
  return isZip ? Object.values(readZip(data)).map(wordsIn).join('\n') : textOfBytes(data.filter(byte => byte !== 0));
}

/** A template's sample with every other shape on a hidden layer, where each of its words is the secret. */
function withSecrets(id: string): void {
  const doc = deepCopy(makeFromTemplate(templateById(id), 'us', 0));
  const [page] = doc.pages;
  // The copy takes over the other settings of the first layer, so that the new one differs just in
  // id, name and visibility.
  page!.layers.push({
    ...deepCopy(page!.layers[0] ?? { id: '', name: '' }),
    id: 'secret',
    name: 'L',
    visible: false,
  } as never);
  // Goes down through groups. Text is replaced only where there was some, and only string fields
  // take the marker; a table gets one more column named by it.
  const hide = (shape: string) => {
    const own = page!.shapes[shape]!;
    own.layers = ['secret'];
    if (own.text && plainTextOf(own)) own.text = textOf(SECRET);
    for (const field of own.data ?? []) if (field.type === 'string') field.value = SECRET;
    if (own.sol?.table) own.sol.table.cols.push({ name: SECRET });
    own.children?.forEach(hide);
  };
  // Shapes 1, 3, 5 and so on are hidden while 0, 2, 4 stay, so the exports still have something to
  // write.
  page!.root.filter((_, i) => i % 2 === 1).forEach(hide);
  store.setDoc(doc);
}

const LISTS: [command: string, arg?: unknown][] = [
  ['exportShapeData', { fmt: 'csv', scope: 'doc', all: true }],
  ['exportShapeData', { fmt: 'xlsx', scope: 'page' }],
  ...['bsExport', 'bsExportExcel', 'bsExportWord', 'exportProcessCsv', 'exportProcessWord', 'orgExport'].map(
    (command): [string] => [command],
  ),
  ...['exportBpmnXml', 'dbExportSql', 'timelineExport', 'calExportIcs', 'ganttExport'].map((command): [string] => [
    command,
  ]),
];

test.each(['brainstorm', 'org', 'flowchart', 'bpmn', 'erd', 'timeline', 'calendar', 'pid', 'network'])(
  'what lies on a hidden layer of a drawing made from "%s" is in nothing that is written for others',
  async template => {
    const written = new Map<string, string | Uint8Array>();
    let count = 0;
    setBridge({
      // The running number keeps paths apart; without it a second file of the same name would
      // replace the first in the map and go unsearched.
      saveDialog: async ({ name }: SaveDialogOptions = {}) => `/d/${++count} ${name}`,
      writeFile: async (path: string, data: string | Uint8Array) => void written.set(path, data),
      message: async () => 0,
      clipWrite: async (content: object) => void written.set(`clipboard ${++count}`, JSON.stringify(content)),
    } as never);
    withSecrets(template);
    // Without the marker in the document, finding it nowhere would prove nothing.
    expect(JSON.stringify(store.doc)).toContain(SECRET);
    for (const [command, arg] of LISTS) {
      expect(C[command], command).toBeDefined();
      await run(command, arg);
    }
    for (const type of ['svg', 'svgz', 'html', 'dxf', 'emf']) await exportAs(type, { ask: false, web: {} });
    const told = [...written].filter(([, data]) => wordsIn(data).includes(SECRET)).map(([path]) => path);
    // The count keeps a run that wrote next to nothing from passing; the list names the outputs
    // that gave the marker away.
    expect([written.size > 5, told]).toEqual([true, []]);
  },
);
