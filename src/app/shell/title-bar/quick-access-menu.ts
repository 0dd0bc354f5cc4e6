/*
 * Builds the menu that customizes the quick access toolbar. Choosing a command there adds its id
 * to the `qat` list in the settings or takes it out, and the toolbar draws its buttons from that
 * same list. Ids that no command has get no entry.
 */
import { keepSettings } from '../../core/store/keep-settings.ts';
import { store } from '../../core/store/store.ts';
import type { MenuItem } from '../../core/types/index.ts';
import { C } from '../../ui/commands.ts';

/** The commands that the toolbar's own menu offers. */
const QAT_CANDIDATES: readonly string[] = [
  'new',
  'open',
  'save',
  'saveAs',
  'print',
  'printPreview',
  'undo',
  'redo',
  'repeat',
  'tool.connector',
  'pointer',
  'tool.text',
  'presentation',
  'spelling',
  'exportPdf',
  'zoomDialog',
  'fitWindow',
];

function toggle(id: string): void {
  const { qat } = store.settings;
  // Makes a new list and leaves the old one as it is. A command switched on goes to the end:
  // ['save', 'undo'] and 'redo' give ['save', 'undo', 'redo'].
  const next = qat.includes(id) ? qat.filter(other => other !== id) : [...qat, id];
  keepSettings({ qat: next }).catch(console.error);
}

export function qatMenu(): MenuItem[] {
  return [
    { header: 'Customize Quick Access Toolbar' },
    ...QAT_CANDIDATES.filter(id => Object.hasOwn(C, id)).map(id => ({
      label: C[id]!.label ?? id,
      checked: () => store.settings.qat.includes(id),
      action: () => toggle(id),
    })),
    { sep: true },
    { label: 'More Commands...', action: () => store.openDialog('options', { tab: 'qat' }) },
    {
      label: store.ribbonCollapsed ? 'Pin the Ribbon' : 'Collapse the Ribbon',
      action: () => store.set('ribbonCollapsed', !store.ribbonCollapsed),
    },
  ];
}
