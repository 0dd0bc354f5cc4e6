/*
 * Shows the ShapeSheet pane: tabs that choose the sheet, a toolbar, a formula bar and below it the
 * sections or a JSON editor. `ShapeSheetPane` finds the target and holds the settings that outlast
 * a change of sheet, while `SheetView` holds the selected cell, the text in the bar and the last
 * message. Cells reach that state through the `Sheet` context: selecting one loads its formula
 * into the bar, and committing writes it to the drawing. Loading the module registers the pane.
 */
import { useLayoutEffect, useState } from 'preact/hooks';
import { type CellTarget, sheetName } from '../../core/model/sheet.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import { TabStrip } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { openMenu } from '../../ui/menu-state.ts';
import { registerPane } from '../../ui/pane-registry.ts';
import { TaskPane } from '../docking/task-pane.tsx';
import { FormulaBar } from './formula-bar.tsx';
import { JsonEditor } from './json-editor.tsx';
import { insertSheetRow } from './row-edits.ts';
import { SectionView } from './section-view.tsx';
import { ROW_SECTIONS, type RowSection, sheetSections } from './sections.ts';
import { formulaOf, Sheet, writeSheetCell } from './sheet-state.ts';
import { useSheet } from './sheet-target.ts';
import './shape-sheet.css';

/**
 * The first item of each pair is the value stored in `sheetOf`, and the second is the label.
 */
const TABS = [
  ['shape', 'Shape'],
  ['page', 'Page'],
  ['doc', 'Document'],
] as const;

function SheetTabs() {
  const kind = useStoreValue(store => store.sheetOf);
  return <TabStrip label="Sheet of" tabs={TABS} value={kind} onChange={to => store.set('sheetOf', to)} />;
}

/** Inserts a row and shows its section, which may lie far below. */
function insertSection(section: RowSection): void {
  insertSheetRow(section);
  // The section may be drawn only after the edit, so the search waits for the next frame. If the
  // edit brought no such section, nothing scrolls.
  requestAnimationFrame(() =>
    document.querySelector(`[data-section="${section}"]`)?.scrollIntoView({ block: 'nearest' }),
  );
}

/**
 * A shape without a name of its own is titled by its sheet name.
 */
const titleOf = (target: CellTarget): string => {
  if (target.t === 'shape') return target.s.name || sheetName(target.s);
  return target.t === 'page' ? store.docPage.name : 'Document';
};

function ShapeSheetPane() {
  const target = useSheet();
  const [formulas, setFormulas] = useState(false);
  const [isJson, setJson] = useState(false);
  // Holds the titles of folded sections. It lives outside the keyed `SheetView`, so a section
  // folded on one shape is still folded on the next.
  const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set());
  // Hooks must run in the same order on each render, so those above have to stay in front of this
  // return.
  if (!target) {
    return (
      <TaskPane id="shapeSheet" title="ShapeSheet" wide>
        <SheetTabs />
        <p class="pane-hint">Select a shape to see its ShapeSheet, or show the page or document sheet.</p>
      </TaskPane>
    );
  }
  const isShape = target.t === 'shape';
  const isLine = isShape && target.s.kind === 'line';
  // Offers what the target can take: pages and documents keep User-defined Cells and Scratch, the
  // two sections `addRow` fills without a shape. Lines lose Connection Points, which their sheet
  // does not show.
  const sections = ROW_SECTIONS.filter(name =>
    isShape ? !isLine || name !== 'Connection Points' : /^User|^Scratch/.test(name),
  );
  const tools = (
    <>
      <IconButton
        icon="function"
        tip={formulas ? 'Show values' : 'Show formulas'}
        pressed={formulas}
        onClick={() => setFormulas(!formulas)}
      />
      <IconButton
        icon="plus"
        tip="Insert Section"
        onClick={event =>
          openMenu(
            [
              { header: 'Insert Section' },
              ...sections.map(section => ({ label: section, action: () => insertSection(section) })),
            ],
            event.currentTarget.getBoundingClientRect(),
          )
        }
      />
      {isShape && (
        <IconButton
          icon="field"
          tip={isJson ? 'Cells' : 'Edit as JSON'}
          pressed={isJson}
          onClick={() => setJson(!isJson)}
        />
      )}
    </>
  );
  const toggle = (title: string) => {
    // State needs a new set for the change to be noticed. `delete` gives false when the title was
    // not in it, and the title is then added, so one call folds or unfolds.
    const next = new Set(collapsed);
    if (!next.delete(title)) next.add(title);
    setCollapsed(next);
  };
  // The key below joins the ids of document, page and shape, and a new key discards the state of
  // `SheetView`. The document sheet puts false in place of the page, so turning pages keeps its
  // selected cell.
  return (
    <TaskPane id="shapeSheet" title={`ShapeSheet - ${titleOf(target)}`} tools={tools} wide>
      <div class="shape-sheet">
        <SheetTabs />
        {/* Another sheet begins without a selected cell. */}
        <SheetView
          key={[store.doc.id, target.t !== 'doc' && store.docPage.id, isShape ? target.s.id : target.t].join()}
          target={target}
          formulas={formulas}
          isJson={isJson}
          collapsed={collapsed}
          onToggle={toggle}
        />
      </div>
    </TaskPane>
  );
}

/**
 * `formulas`, `isJson` and `collapsed` come from the pane and not from local state, because this
 * view starts afresh with each new key.
 */
interface SheetViewProps {
  target: CellTarget;
  formulas: boolean;
  isJson: boolean;
  collapsed: ReadonlySet<string>;
  onToggle: (title: string) => void;
}

function SheetView({ target, formulas, isJson, collapsed, onToggle }: SheetViewProps) {
  const [selected, setSelected] = useState<string | null>(null);
  const [text, setText] = useState('');
  const [message, setMessage] = useState('');
  // Loads the stored formula into the bar, so selecting the same cell again throws away what was
  // typed; Cancel uses it for that.
  const select = (cell: string) => {
    setSelected(cell);
    setText(formulaOf(target, cell));
  };
  // Returns whether the entry was taken. `writeSheetCell` gives null on success and otherwise the
  // text to show. After a refusal the typed text stays in the bar to be corrected; after a success
  // the bar reloads the formula as stored, but only if that cell is the selected one.
  const commit = (cell: string, typed: string) => {
    const refusal = writeSheetCell(target, cell, typed);
    setMessage(refusal ?? '');
    if (refusal === null && cell === selected) setText(formulaOf(target, cell));
    return refusal === null;
  };
  // What the drawing does meanwhile shows in the bar too, unless a formula is being typed there.
  useLayoutEffect(() => {
    if (selected && !document.activeElement?.matches('.formula-bar input')) setText(formulaOf(target, selected));
  }, [target.t === 'shape' ? target.s : target.t]);

  // The JSON setting can still be on when the target changes to a page or document, which have no
  // such editor, so the kind is checked too. In JSON view no sections are worked out.
  const sections = isJson && target.t === 'shape' ? [] : sheetSections(store.doc, store.docPage, target);
  return (
    <Sheet.Provider value={{ target, formulas, selected, select, commit }}>
      <div class="sheet-head">
        <FormulaBar
          cell={selected}
          text={text}
          onType={setText}
          onAccept={() => selected !== null && commit(selected, text)}
          onCancel={() => selected && select(selected)}
        />
        {message && (
          <p class="sheet-message" role="status">
            {message}
          </p>
        )}
      </div>
      {isJson && target.t === 'shape' ? (
        <JsonEditor shape={target.s} />
      ) : (
        <div class="sheet-table">
          {sections.map(section => (
            <SectionView
              key={section.title}
              section={section}
              isOpen={!collapsed.has(section.title)}
              onToggle={() => onToggle(section.title)}
            />
          ))}
        </div>
      )}
    </Sheet.Provider>
  );
}

// Runs on import, so the pane exists once some module has loaded this one.
registerPane({ id: 'shapeSheet', title: 'ShapeSheet', icon: 'sheet', view: ShapeSheetPane });
