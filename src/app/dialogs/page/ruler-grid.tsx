/*
 * Edits the ruler and grid settings of the current page. The dialog works on a copy of `rg`, each
 * control puts its change into that copy through `set`, and `apply` writes back only values that
 * differ from the usual. A missing key means the usual value, so controls show 0, Normal or the
 * default spacing for it.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { withFields } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { RulerGrid } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { GroupBox, type Option, Select } from '../../ui/form-controls.tsx';
import { LengthInput } from '../../ui/length-input.tsx';
import './ruler-grid.css';

const SUBDIVISIONS: readonly Option<string>[] = [
  ['fine', 'Fine'],
  ['normal', 'Normal'],
  ['coarse', 'Coarse'],
];

const SPACINGS: readonly Option<NonNullable<RulerGrid['gridH']>>[] = [
  ['fine', 'Fine'],
  ['normal', 'Normal'],
  ['coarse', 'Coarse'],
  ['fixed', 'Fixed'],
];

/**
 * Inches. Shown while a page has no fixed spacing of its own, and stored once Fixed is chosen.
 */
const FIXED = 0.25;

const NOTE =
  'Zero points and the grid origin are measured from the lower-left corner of the page. Hold Ctrl and drag from the corner ' +
  'where the rulers meet to move the ruler zero; double-click that corner to reset it.';

/**
 * The keys of `RulerGrid` that hold numbers. `-?` makes the keys required, as optional ones would
 * bring undefined into the union.
 */
type LengthKey = { [K in keyof RulerGrid]-?: NonNullable<RulerGrid[K]> extends number ? K : never }[keyof RulerGrid];

const isPlain = (value: unknown) => value === undefined || value === '' || value === 'normal';

function RulerAndGrid() {
  // Copied once when the dialog opens; a page without `rg` gives an empty object.
  const [edited, setEdited] = useState<RulerGrid>({ ...store.docPage.rg });
  const set = (fields: RulerGrid) => setEdited(withFields(edited, fields));
  const apply = () => {
    // NaN is dropped too: `length` already turns it into undefined, but `fixed` passes it on.
    const kept = Object.entries(edited).filter(([, value]) => !isPlain(value) && !Number.isNaN(value));
    // Undefined rather than an empty object, so that a page with nothing unusual has no `rg` at
    // all.
    const rg = kept.length ? Object.fromEntries(kept) : undefined;
    store.exec('Ruler & Grid', (_, page) => void applyChange(page, { rg }));
  };

  // Zero is stored as undefined, since a missing length already reads as 0. Ruler zeros and grid
  // origins pass no `min` and may be negative; minimum spacings start at 0.
  const length = (label: string, key: LengthKey, min?: number) => (
    <LengthInput
      value={edited[key] ?? 0}
      label={label}
      width="100%"
      min={min}
      onChange={inches => set({ [key]: inches || undefined })}
    />
  );
  // Editable only in Fixed mode. The value survives a change to another mode and is there again
  // when the user comes back.
  const fixed = (label: string, key: 'fixedH' | 'fixedV', mode: 'gridH' | 'gridV') => (
    <LengthInput
      value={edited[key] ?? FIXED}
      label={label}
      width="100%"
      disabled={edited[mode] !== 'fixed'}
      above={0}
      onChange={inches => set({ [key]: inches })}
    />
  );
  // Choosing Fixed also stores a spacing, the earlier one or 0.25, so the page never relies on a
  // number that was merely displayed. For example, Fixed on an untouched page gives gridH 'fixed'
  // and fixedH 0.25.
  const spacing = (label: string, key: 'gridH' | 'gridV', step: 'fixedH' | 'fixedV') => (
    <Select
      value={edited[key] ?? 'normal'}
      options={SPACINGS}
      label={label}
      width="100%"
      onChange={mode =>
        set({
          [key]: mode === 'normal' ? undefined : mode,
          ...(mode === 'fixed' && { [step]: edited[step] ?? FIXED }),
        })
      }
    />
  );
  const subdivisions = (label: string, key: 'subH' | 'subV') => (
    <Select
      value={edited[key] ?? 'normal'}
      options={SUBDIVISIONS}
      label={label}
      width="100%"
      onChange={sub => set({ [key]: sub === 'normal' ? undefined : sub })}
    />
  );

  return (
    <Dialog title="Ruler & Grid" width={520} onOk={apply} apply={apply} help="rb-view-show">
      <GroupBox title="Rulers">
        <div class="ruler-grid">
          <span />
          <b>Horizontal</b>
          <b>Vertical</b>
          <span>Subdivisions</span>
          {subdivisions('Horizontal subdivisions', 'subH')}
          {subdivisions('Vertical subdivisions', 'subV')}
          <span>Ruler zero</span>
          {length('Horizontal ruler zero', 'zeroX')}
          {length('Vertical ruler zero', 'zeroY')}
        </div>
      </GroupBox>
      <GroupBox title="Grid">
        <div class="ruler-grid">
          <span />
          <b>Horizontal</b>
          <b>Vertical</b>
          <span>Grid spacing</span>
          {spacing('Horizontal grid spacing', 'gridH', 'fixedH')}
          {spacing('Vertical grid spacing', 'gridV', 'fixedV')}
          <span>Minimum spacing</span>
          {length('Horizontal minimum spacing', 'minH', 0)}
          {length('Vertical minimum spacing', 'minV', 0)}
          <span>Fixed spacing</span>
          {fixed('Horizontal fixed spacing', 'fixedH', 'gridH')}
          {fixed('Vertical fixed spacing', 'fixedV', 'gridV')}
          <span>Grid origin</span>
          {length('Horizontal grid origin', 'originX')}
          {length('Vertical grid origin', 'originY')}
        </div>
      </GroupBox>
      <p class="muted">{NOTE}</p>
    </Dialog>
  );
}

registerDialog('rulerGrid', RulerAndGrid);
