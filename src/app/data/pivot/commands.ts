/*
 * Defines the commands for pivot diagrams and hooks them into the shape menu and double click.
 * Most commands hand an edit to pivotEdit, which runs it on a copy of the diagram's data and then
 * makes the shapes anew, so the edits here change data and leave shapes alone. Nodes are named by
 * path keys, with the empty key for the top node, and `breaks`, `merged` and `collapsed` all refer
 * to these keys. Commands that lack a usable argument mostly open a dialog, which runs the same
 * command again with one.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import { def, run, runsForDrawing } from '../../ui/commands.ts';
import { refreshData } from '../recordsets/refresh.ts';
import { currentPivot, type Diagram, pivotEdit, pivotsOn } from './diagram.ts';
import { insertDiagram, insertFromFile } from './insert.ts';
import { isDirection, isSort, type PivotBreak, type PivotData, pivotDataOf, pivotTotal } from './pivot-data.ts';
import { isBelow, keyOf, parentKey, pathOf } from './pivot-key.ts';
import { rowsByValue, rowsOf } from './pivot-tree.ts';

const hasPivot = () => pivotsOn(store.docPage).length > 0;

const columnsOf = ({ recordset }: Diagram): readonly string[] => recordset?.columns ?? [];

/** The node whose breakdown a node means: itself when it has one, else the one above. */
export const brokenDown = ({ breaks }: PivotData, key: string): string =>
  Object.hasOwn(breaks, key) ? key : parentKey(key);

/** The breakdowns that the selection means. */
function eachBreak(data: PivotData, keys: readonly string[], edit: (breakdown: PivotBreak) => void): void {
  // Several selected nodes can mean the same breakdown, so the set makes sure that each is edited
  // once. The check below is for nodes with no breakdown at or above them.
  for (const key of new Set(keys.map(each => brokenDown(data, each)))) {
    if (Object.hasOwn(data.breaks, key)) edit(data.breaks[key]!);
  }
}

def('pivotInsert', {
  label: 'PivotDiagram',
  icon: 'pivot',
  tip: 'Make a tree of totals from data in Excel or another file, and break it down by its columns.',
  // The id of a known table inserts at once. Otherwise the dialog offers the tables there are, and
  // with none the user picks a file.
  run: (arg?: unknown) => {
    const { recordsets } = store.doc;
    const recordset = recordsets.find(({ id }) => id === arg);
    if (recordset) return insertDiagram(recordset);
    if (recordsets.length > 0) return store.openDialog('pivotNew');
    return insertFromFile();
  },
});

def('pivotAddCategory', {
  label: 'Add Category',
  icon: 'pivot',
  enabled: hasPivot,
  run: (col?: unknown) => {
    if (typeof col !== 'string') return store.openDialog('pivotCategory');
    pivotEdit('Add Category', (data, diagram) => {
      if (!columnsOf(diagram).includes(col)) return;
      // A new column replaces the whole breakdown, sort and shape included. Merged groups go too,
      // since they list values of the former column, and the nodes are opened so that the new ones
      // can be seen.
      for (const key of diagram.keys) {
        data.breaks[key] = { col };
        delete data.merged[key];
      }
      data.collapsed = data.collapsed.filter(key => !diagram.keys.includes(key));
    });
  },
});

def('pivotRemoveCategory', {
  label: 'Remove Category',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Remove Category', (data, { keys }) => {
      // All keys are resolved before anything is deleted. One by one, a selected leaf would remove
      // its parent's breakdown, and the parent, if also selected, would then mean the breakdown
      // above it.
      for (const key of new Set(keys.map(each => brokenDown(data, each)))) {
        delete data.breaks[key];
        delete data.merged[key];
      }
    }),
});

def('pivotAddTotal', {
  label: 'Add Total',
  icon: 'sum',
  enabled: hasPivot,
  run: (arg?: unknown) => {
    const total = pivotTotal(arg, []);
    if (!total) return store.openDialog('pivotTotal');
    pivotEdit('Add Total', data => {
      // Works as a switch: if leaving out the same column and function shortens the list, the
      // total was there and is now gone; else it is added at the end.
      const others = data.totals.filter(({ col, fn }) => col !== total.col || fn !== total.fn);
      data.totals = others.length < data.totals.length ? others : [...others, total];
    });
  },
});

def('pivotCollapse', {
  label: 'Collapse',
  icon: 'collapse',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Collapse', (data, { keys }) => {
      // Each selected node flips by itself: collapsed ones open and open ones collapse. The next
      // line still tests against the old list.
      const open = data.collapsed.filter(key => !keys.includes(key));
      data.collapsed = [...open, ...keys.filter(key => !data.collapsed.includes(key))];
    }),
});

def('pivotExpandAll', {
  label: 'Expand All',
  icon: 'chevronDown',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Expand All', data => {
      data.collapsed = [];
    }),
});

/**
 * The column values that a node stands for: several for a merged node, none for the top one.
 */
const valuesOf = (key: string): readonly string[] => pathOf(key).at(-1)?.[1] ?? [];

/**
 * An empty list is never stored, so an entry in `merged` means that there is at least one group.
 */
function setGroups(data: PivotData, key: string, groups: string[][]): void {
  if (groups.length > 0) data.merged[key] = groups;
  else delete data.merged[key];
}

def('pivotMerge', {
  label: 'Merge',
  icon: 'merge',
  tip: 'Show the selected sibling nodes as one node.',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Merge', (data, { keys }) => {
      // The top node, with its empty key, has no siblings to merge with.
      const nodes = keys.filter(Boolean);
      for (const parent of new Set(nodes.map(parentKey))) {
        const siblings = nodes.filter(key => parentKey(key) === parent);
        if (siblings.length < 2) continue;
        const merged = siblings.flatMap(valuesOf);
        // A value may be in one group only. With groups [A, B] and [C, D], merging node [A, B]
        // with E takes A and B out of the first group, drops it as too small, and leaves [C, D]
        // and [A, B, E].
        const others = (data.merged[parent] ?? []).map(group => group.filter(value => !merged.includes(value)));
        setGroups(data, parent, [...others.filter(group => group.length > 1), merged]);
      }
    }),
});

def('pivotUnmerge', {
  label: 'Unmerge',
  icon: 'split',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Unmerge', (data, { keys }) => {
      for (const key of keys.filter(Boolean)) {
        const values = valuesOf(key);
        const groups = data.merged[parentKey(key)] ?? [];
        // A group goes as a whole once it shares a value with the node; a node that was not merged
        // matches none.
        const left = groups.filter(group => !group.some(value => values.includes(value)));
        setGroups(data, parentKey(key), left);
      }
    }),
});

/** Breaks the node above down as a node is, and what comes of that as the node above was. */
function promote(data: PivotData, { recordset }: Diagram, key: string): void {
  const parent = parentKey(key);
  // Both are read first, as the loop below deletes the entries they come from.
  const [above, own] = [data.breaks[parent], data.breaks[key]];
  if (!key || !above || !own || !recordset) return;
  for (const record of [data.breaks, data.merged]) {
    for (const other of Object.keys(record)) if (isBelow(other, parent)) delete record[other];
  }
  data.collapsed = data.collapsed.filter(other => !isBelow(other, parent));
  const { hide: _, ...broken } = own;
  data.breaks[parent] = broken;
  delete data.merged[parent];
  // If the parent is split by Region and its node North by Year, the parent is now split by Year,
  // and each year found in the parent's rows by Region. Each gets its own copy, so that editing
  // one leaves the others alone.
  const path = pathOf(parent);
  for (const value of rowsByValue(rowsOf(recordset, path), own.col).keys()) {
    data.breaks[keyOf([...path, [own.col, [value]]])] = { ...above };
  }
}

def('pivotPromote', {
  label: 'Promote',
  icon: 'arrowUp',
  tip: 'Swap this breakdown with the one above it.',
  enabled: hasPivot,
  run: () =>
    pivotEdit('Promote', (data, diagram) => {
      // Of selected siblings the first one counts: its promotion deletes the breakdowns of the
      // others, and promote then returns early for them.
      for (const key of diagram.keys) promote(data, diagram, key);
    }),
});

def('pivotSort', {
  label: 'Sort',
  icon: 'sort',
  enabled: hasPivot,
  run: (sort?: unknown) => {
    if (!isSort(sort)) return store.openDialog('pivotSortFilter');
    pivotEdit('Sort', (data, { keys }) =>
      eachBreak(data, keys, breakdown => {
        breakdown.sort = sort;
      }),
    );
  },
});

def('pivotFilter', {
  label: 'Filter',
  enabled: hasPivot,
  run: () => store.openDialog('pivotSortFilter', { tab: 'filter' }),
});

def('pivotDirection', {
  label: 'Layout Direction',
  icon: 'layout',
  needs: 'choice',
  enabled: hasPivot,
  run: (dir?: unknown) => {
    if (!isDirection(dir)) return;
    pivotEdit('Layout Direction', data => {
      data.dir = dir;
    });
  },
});

def('pivotRelayout', {
  label: 'Re-Layout',
  icon: 'relayout',
  enabled: hasPivot,
  // An empty edit is enough, because pivotEdit makes the shapes anew whatever was changed.
  run: () => pivotEdit('Re-Layout', () => {}),
});

def('pivotApplyShape', {
  label: 'Apply Shape',
  icon: 'changeShape',
  needs: 'choice',
  enabled: hasPivot,
  run: (shape?: unknown) => {
    const master = typeof shape === 'string' ? builtinMaster(shape) : undefined;
    if (!master || master.kind === 'line') return;
    pivotEdit('Apply Shape', (data, { keys }) => {
      // The top node has no siblings: its choice is for those below.
      for (const key of new Set(keys.map(parentKey))) {
        // The choice is kept on the parent's breakdown, so it is made for all siblings together. A
        // rectangle is stored as no choice.
        const breakdown = data.breaks[key];
        if (!breakdown) continue;
        if (master.id === 'basic.rectangle') delete breakdown.shape;
        else breakdown.shape = master.id;
      }
    });
  },
});

def('pivotLegend', {
  label: 'Data Legend',
  enabled: hasPivot,
  checked: () => currentPivot()?.data.legend !== false,
  run: () =>
    pivotEdit('Data Legend', data => {
      // A missing value counts as shown, so the first switch stores false.
      data.legend = data.legend === false;
    }),
});

def('pivotRefresh', {
  label: 'Refresh',
  icon: 'refresh',
  enabled: hasPivot,
  run: async () => {
    const { recordset } = currentPivot() ?? {};
    // Awaited so that the diagram is made from the new rows. A table without a source is not
    // fetched again, but its diagram is still rebuilt.
    if (recordset?.source) await refreshData([recordset.id], runsForDrawing());
    pivotEdit('Refresh PivotDiagram', () => {});
  },
});

shapeMenuHooks.add(shape => {
  const top = shape.sol?.pivotOf;
  // The top node names itself in `pivotOf`, so it gets the menu as well. Shapes whose top node is
  // no longer on the page get none.
  if (top === undefined || !pivotDataOf(store.docPage.shapes[top])) return undefined;
  const columns = () => currentPivot()?.recordset?.columns ?? [];
  return [
    { sep: true },
    { label: 'Add Category', sub: () => columns().map(label => ({ label, cmd: 'pivotAddCategory', arg: label })) },
    { label: 'Add Total...', cmd: 'pivotAddTotal' },
    { label: 'Collapse or Expand', cmd: 'pivotCollapse' },
    { cmd: 'pivotMerge' },
    { cmd: 'pivotUnmerge' },
    { cmd: 'pivotPromote' },
    { label: 'Sort and Filter...', cmd: 'pivotSort' },
    { cmd: 'pivotRefresh' },
  ];
});

dblClickHooks.add(({ id, sol }) => {
  if (sol?.pivotRole !== 'break' || !pivotDataOf(store.docPage.shapes[sol.pivotOf ?? ''])) return false;
  // Must come before the command, which finds its diagram and breakdown through the selection.
  store.select([id]);
  run('pivotFilter');
  return true;
});
