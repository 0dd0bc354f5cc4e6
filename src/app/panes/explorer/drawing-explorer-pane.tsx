/*
 * Shows the open drawing as a tree and registers that tree as a pane. The document and the file
 * name come from the store; the document is handed down as a prop, and each branch picks its own
 * part of it. Branches pass their rows as functions, so the rows are built when a node calls for
 * them and not along with the headings. The counts in the headings are worked out at once, except
 * those of the patterns, which need a look at the shapes.
 */
import { isForeground } from '../../core/pages/page-list.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { Doc, MenuItem, Page } from '../../core/types/index.ts';
import { openMenu } from '../../ui/menu-state.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { patternCounts } from './counts.ts';
import { PageRow } from './page-rows.tsx';
import { DataGraphicRow, MasterRow, RecordsetRow, StyleRow } from './record-rows.tsx';
import { treeKeys } from './tree-keys.ts';
import { TreeNode } from './tree-node.tsx';

/**
 * These menus hold nothing of a particular row, so one array serves every opening. An entry either
 * carries its own action or names a command.
 */
const DRAWING_MENU: MenuItem[] = [
  { label: 'Properties...', action: () => store.openDialog('docProperties') },
  { label: 'Protect Document...', action: () => store.openDialog('protectDocument') },
];
const PAGES_MENU: MenuItem[] = [
  { label: 'Insert Page', cmd: 'newPage' },
  { label: 'Reorder Pages...', cmd: 'reorderPages' },
];
const BACKGROUNDS_MENU: MenuItem[] = [{ label: 'Insert Background Page', cmd: 'newBackground' }];
const STYLES_MENU: MenuItem[] = [{ label: 'Define Styles...', cmd: 'defineStyles' }];

/**
 * Gives `false` when there are no pages, so that the node gets no rows at all, and otherwise a
 * function that makes them. The other lists below follow the same pattern.
 */
const pageRows = (pages: readonly Page[]) =>
  pages.length > 0 && (() => pages.map(page => <PageRow key={page.id} page={page} />));

/**
 * Being a component of its own puts off the counting until the Patterns branch draws its rows. A
 * pattern that shapes on several pages use counts once.
 */
function PatternRows({ doc }: { doc: Doc }) {
  const { fill, line, ends } = patternCounts(doc);
  return (
    <>
      <TreeNode label={`Fill Patterns (${fill})`} />
      <TreeNode label={`Line Patterns (${line})`} />
      <TreeNode label={`Line Ends (${ends})`} />
    </>
  );
}

function DrawingRows({ doc }: { doc: Doc }) {
  // Styles, recordsets and data graphics may be absent from a document; the empty defaults make
  // their headings show 0 instead of failing.
  const { pages, styles = [], recordsets = [] } = doc;
  const masters = Object.values(doc.masters);
  const graphics = Object.values(doc.dataGraphics ?? {});
  const pictures = Object.values(doc.assets);
  return (
    <>
      <TreeNode label="Foreground Pages" icon="page" open onMenu={at => openMenu(PAGES_MENU, at)}>
        {pageRows(pages.filter(isForeground))}
      </TreeNode>
      <TreeNode label="Background Pages" icon="pageBg" onMenu={at => openMenu(BACKGROUNDS_MENU, at)}>
        {pageRows(pages.filter(page => page.bg))}
      </TreeNode>
      <TreeNode label={`Styles (${styles.length})`} icon="palette" onMenu={at => openMenu(STYLES_MENU, at)}>
        {styles.length > 0 && (() => styles.map(style => <StyleRow key={style.id} doc={doc} style={style} />))}
      </TreeNode>
      <TreeNode label={`Masters (${masters.length})`} icon="stencil">
        {masters.length > 0 && (() => masters.map(master => <MasterRow key={master.id} master={master} />))}
      </TreeNode>
      <TreeNode label="Patterns" icon="grid">
        {() => <PatternRows doc={doc} />}
      </TreeNode>
      <TreeNode label={`Data Graphics (${graphics.length})`} icon="dataGraphics">
        {graphics.length > 0 && (() => graphics.map(one => <DataGraphicRow key={one.id} graphic={one} />))}
      </TreeNode>
      <TreeNode label={`Data Sources (${recordsets.length})`} icon="database">
        {recordsets.length > 0 && (() => recordsets.map(one => <RecordsetRow key={one.id} recordset={one} />))}
      </TreeNode>
      <TreeNode label={`Pictures (${pictures.length})`} icon="image">
        {pictures.length > 0 && (() => pictures.map(({ name, mime }, i) => <TreeNode key={i} label={name || mime} />))}
      </TreeNode>
    </>
  );
}

/** The whole drawing as a tree. */
function DrawingExplorerPane() {
  // All rows below draw from this one document, so headings and rows agree with each other.
  const doc = useStoreValue(store => store.committedDoc);
  const fileName = useStoreValue(store => store.fileName);
  return (
    <TaskPane id="explorer" title="Drawing Explorer">
      <ul class="tree" role="tree" aria-label="Drawing" onKeyDown={treeKeys}>
        <TreeNode label={fileName} icon="file" open isStop onMenu={at => openMenu(DRAWING_MENU, at)}>
          {() => <DrawingRows doc={doc} />}
        </TreeNode>
      </ul>
    </TaskPane>
  );
}

registerPane({ id: 'explorer', title: 'Drawing Explorer', icon: 'drawingExplorer', view: DrawingExplorerPane });
