/*
 * Gives the rows for styles, masters, data graphics and recordsets, each with a menu of its own.
 * Commands get the id of the record as their argument, while deleting a style or a data graphic
 * edits the document directly as a named step. Apart from masters, a click on a row opens the
 * place where its kind of record is worked with.
 */
import { store } from '../../core/store/store.ts';
import { removeDataGraphic } from '../../core/style/remove-data-graphic.ts';
import { removeStyleSheets } from '../../core/style/remove-sheet.ts';
import type { DataGraphic, Doc, Master, MenuItem, Recordset, StyleSheet } from '../../core/types/index.ts';
import { counted } from '../../lib/counted.ts';
import { run } from '../../ui/commands.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { styleUse } from './counts.ts';
import { TreeNode } from './tree-node.tsx';

const SEPARATOR: MenuItem = { sep: true };

/**
 * Runs the command once for each part that the style covers: one that includes line and fill but
 * not text gives two runs, line first.
 */
function applyToSelection({ id, includes }: StyleSheet): void {
  for (const part of ['text', 'line', 'fill'] as const) if (includes[part]) run('applyStyle', { part, id });
}

/**
 * Built anew at each opening, so whether Apply is disabled follows the selection of that moment.
 */
const styleMenu = (style: StyleSheet): MenuItem[] => [
  { label: 'Define Styles...', cmd: 'defineStyles' },
  { label: 'Apply to Selected Shapes', disabled: store.sel.length === 0, action: () => applyToSelection(style) },
  { label: 'Delete', action: () => store.execDoc('Delete Style', doc => removeStyleSheets(doc, [style.id])) },
];

/**
 * The number counts shapes on all pages; a shape that refers to the style for both line and fill
 * counts once.
 */
export const StyleRow = ({ doc, style }: { doc: Doc; style: StyleSheet }) => (
  <TreeNode
    label={`${style.name} (${styleUse(doc, style.id)})`}
    onClick={() => run('defineStyles')}
    onMenu={at => openMenu(styleMenu(style), at)}
  />
);

const masterMenu = ({ id }: Master): MenuItem[] => [
  { label: 'Edit Master Shape', cmd: 'editMaster', arg: id },
  { label: 'Master Properties...', cmd: 'masterProperties', arg: id },
  SEPARATOR,
  { label: 'Delete', cmd: 'deleteMaster', arg: id },
];

export const MasterRow = ({ master }: { master: Master }) => (
  <TreeNode label={master.name} onMenu={at => openMenu(masterMenu(master), at)} />
);

export function DataGraphicRow({ graphic: { id, name } }: { graphic: DataGraphic }) {
  const edit = () => store.openDialog('dataGraphic', { id });
  const menu: MenuItem[] = [
    { label: 'Edit Data Graphic...', action: edit },
    { label: 'Delete', action: () => store.execDoc('Delete Data Graphic', doc => removeDataGraphic(doc, id)) },
  ];
  return <TreeNode label={name} onClick={edit} onMenu={at => openMenu(menu, at)} />;
}

const recordsetMenu = (id: string): MenuItem[] => [
  { label: 'Rename...', cmd: 'renameDataSource', arg: { rs: id } },
  { label: 'Column Settings...', cmd: 'columnSettings', arg: id },
  { label: 'Remove', cmd: 'removeDataSource', arg: id },
];

export const RecordsetRow = ({ recordset: { id, name, rows } }: { recordset: Recordset }) => (
  <TreeNode
    label={`${name} (${counted(rows.length, 'row')})`}
    onClick={() => {
      // The recordset is set before the pane is opened, so the pane can find it from its first
      // drawing on.
      store.set('externalRs', id);
      store.setPane('externalData', true);
    }}
    onMenu={at => openMenu(recordsetMenu(id), at)}
  />
);
