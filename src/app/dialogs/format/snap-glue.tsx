/*
 * Edits the snap and glue settings in a dialog with two tabs. The view of the store is taken as a
 * starting point into local state, and the controls replace parts of that copy, so nothing takes
 * effect before OK. OK then puts the settings into the store's view and hands the same values to
 * keepSettings.
 */
import { useState } from 'preact/hooks';
import { keepSettings } from '../../core/store/keep-settings.ts';
import { store } from '../../core/store/store.ts';
import type { GlueTo, SnapExtensions, SnapTo } from '../../core/store/view-switches.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, type Option, TabStrip } from '../../ui/form-controls.tsx';
import './snap-glue.css';

/**
 * The keys have to be those of SnapTo, as each checkbox reads and writes the switch of its key;
 * the order here is the order on screen.
 */
const SNAP_TO: readonly Option<keyof SnapTo>[] = [
  ['rulers', 'Ruler subdivisions'],
  ['grid', 'Grid'],
  ['alignment', 'Alignment box'],
  ['extensions', 'Shape extensions'],
  ['geometry', 'Shape geometry'],
  ['guides', 'Guides'],
  ['intersections', 'Shape intersections'],
  ['handles', 'Shape handles'],
  ['vertices', 'Shape vertices'],
  ['connPoints', 'Connection points'],
];

/**
 * Fewer targets than for snapping: rulers, grid, alignment box, extensions and intersections can
 * be snapped to but have no glue switch here.
 */
const GLUE_TO: readonly Option<keyof GlueTo>[] = [
  ['geometry', 'Shape geometry'],
  ['guides', 'Guides'],
  ['handles', 'Shape handles'],
  ['vertices', 'Shape vertices'],
  ['connPoints', 'Connection points'],
];

/**
 * The isoAngle is excluded because it is a number, not a switch; it has a field of its own below
 * the checkboxes.
 */
const EXTENSIONS: readonly Option<Exclude<keyof SnapExtensions, 'isoAngle'>>[] = [
  ['boxExt', 'Alignment box extension'],
  ['centerAxes', 'Center axis extension'],
  ['curve', 'Curve interior extension'],
  ['ellipseCenter', 'Ellipse center point'],
  ['segEnd', 'Segment endpoint'],
  ['segMid', 'Segment midpoint'],
  ['linear', 'Linear extension'],
  ['perp', 'Line perpendicular'],
  ['isometric', 'Isometric angle lines'],
];

/**
 * The key type ties options and values together, so a list cannot name a switch that the values
 * lack.
 */
interface ChecksProps<Key extends string> {
  title: string;
  options: readonly Option<Key>[];
  values: Readonly<Record<Key, boolean>>;
  onChange: (values: Partial<Record<Key, boolean>>) => void;
}

/**
 * Reports just the switch that was clicked, such as { grid: false }. The caller has to merge it
 * into the full set, or the other switches of the group would be lost.
 */
const Checks = <Key extends string>({ title, options, values, onChange }: ChecksProps<Key>) => (
  <GroupBox title={title}>
    <div class="check-columns">
      {options.map(([key, label]) => (
        <Checkbox
          key={key}
          label={label}
          checked={values[key]}
          onChange={on => onChange({ [key]: on } as Partial<Record<Key, boolean>>)}
        />
      ))}
    </div>
  </GroupBox>
);

/**
 * These three lie directly on the view, not in a nested object, so their changes are spread
 * straight into it.
 */
const ACTIVE: readonly Option<'snap' | 'glue' | 'dynamicGrid'>[] = [
  ['snap', 'Snap'],
  ['glue', 'Glue'],
  ['dynamicGrid', 'Dynamic grid'],
];

const TABS = [
  ['general', 'General'],
  ['advanced', 'Advanced'],
] as const;

/** What shapes snap and are glued to: settings of the program, not of the drawing. */
function SnapGlue() {
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('general');
  // Read from the store at the first render. Later edits build new objects by spreading, nested
  // groups included, so the store's own view is not altered and cancelling simply drops the copy.
  const [view, setView] = useState(store.view);
  const { snapStrength, snapExt } = view;
  const ok = () => {
    const { snap, glue, dynamicGrid, snapTo, glueTo } = view;
    // Picks out the seven settings this dialog owns. A new setting has to be added here too, or it
    // would be neither applied nor kept.
    const snapGlue = { snap, glue, dynamicGrid, snapTo, glueTo, snapStrength, snapExt };
    // Spreads the store's present view, not the copy, so any other view switch that changed while
    // the dialog was open keeps its new value.
    store.set('view', { ...store.view, ...snapGlue });
    // The result of keeping the settings is passed on as the result of OK.
    return keepSettings({ snapGlue });
  };
  // Both tabs work on the same copy, so switching between them loses nothing and OK applies the
  // changes of both. The slider yields text, hence the Number around its value.
  return (
    <Dialog title="Snap & Glue" width={540} onOk={ok}>
      <TabStrip tabs={TABS} value={tab} onChange={setTab} />
      <div class="snap-glue">
        {tab === 'general' && (
          <>
            <Checks
              title="Currently active"
              options={ACTIVE}
              values={view}
              onChange={change => setView({ ...view, ...change })}
            />
            <Checks
              title="Snap to"
              options={SNAP_TO}
              values={view.snapTo}
              onChange={change => setView({ ...view, snapTo: { ...view.snapTo, ...change } })}
            />
            <Checks
              title="Glue to"
              options={GLUE_TO}
              values={view.glueTo}
              onChange={change => setView({ ...view, glueTo: { ...view.glueTo, ...change } })}
            />
          </>
        )}
        {tab === 'advanced' && (
          <>
            <FormRow label="Snap strength">
              <input
                type="range"
                class="slider"
                aria-label="Snap strength"
                min={1}
                max={30}
                value={snapStrength}
                onInput={event => setView({ ...view, snapStrength: Number(event.currentTarget.value) })}
              />
              <span>{`${snapStrength} px`}</span>
            </FormRow>
            <Checks
              title="Shape extension options"
              options={EXTENSIONS}
              values={snapExt}
              onChange={change => setView({ ...view, snapExt: { ...snapExt, ...change } })}
            />
            <FormRow label="Isometric angle">
              <NumberField
                value={snapExt.isoAngle}
                min={1}
                max={89}
                suffix="°"
                onChange={isoAngle => setView({ ...view, snapExt: { ...snapExt, isoAngle } })}
              />
            </FormRow>
          </>
        )}
      </div>
    </Dialog>
  );
}

registerDialog('snapGlue', SnapGlue, { keepsTyping: true });
