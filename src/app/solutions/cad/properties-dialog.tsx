/*
 * Lets the user edit scale, units, layers and protection of a CAD drawing on three tabs.
 * `CadProperties` finds the shape and its model; `Properties` keeps a working copy of the
 * settings, which the tabs read and change through `set`. The document stays as it is until OK
 * passes the copy to `changeCad`, so all changes together make one undo step.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { Shape } from '../../core/types/index.ts';
import { toUnits, unitOf } from '../../core/view/units.ts';
import { type CadSettings, cadDrawing, cadOf, realSize } from '../../exchange/dxf/cad-picture.ts';
import { type LayerChoice, layerView } from '../../exchange/dxf/layer-view.ts';
import type { DxfModel } from '../../exchange/dxf/model.ts';
import { isShown } from '../../exchange/dxf/parse-dxf.ts';
import { CAD_UNITS, pageRatio } from '../../exchange/dxf/units.ts';
import { ColorButton } from '../../ui/color-button.tsx';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, Select, TabStrip } from '../../ui/form-controls.tsx';
import { paperMeasure } from '../../ui/paper-length.tsx';
import '../dialogs.css';
import { changeCad } from './change-cad.ts';
import { layerCounts } from './layer-counts.ts';
import { cadNumber, cadScales } from './scales.ts';

interface Props {
  /**
   * The shape to edit; the primary selected shape when missing.
   */
  id?: string;
  /** The drawing was inserted just now: Cancel takes it back. */
  fresh?: boolean;
}

const TITLE = 'CAD Drawing Properties';
/**
 * Pairs of value and label, which are the same word here.
 */
const TABS = (['General', 'Layer', 'Protection'] as const).map(name => [name, name] as const);

function CadProperties({ id, fresh }: Props) {
  const shape = id === undefined ? store.primary : store.docPage.shapes[id];
  const settings = shape && cadOf(shape);
  const model = shape && settings && cadDrawing(store.doc, shape);
  // Also reached when the shape is gone or has no CAD settings.
  if (!model) {
    return (
      <Dialog title={TITLE} noOk cancelLabel="Close">
        <p>
          Orvandel can't find this CAD drawing's file data, so its properties can't be changed. Insert the drawing
          again.
        </p>
      </Dialog>
    );
  }
  return <Properties shape={shape} model={model} given={settings} fresh={fresh} />;
}

/**
 * What each tab gets. `settings` is the unsaved working copy, and `set` merges a change into it.
 */
interface TabProps {
  model: DxfModel;
  settings: CadSettings;
  set: (change: Partial<CadSettings>) => void;
}

/**
 * Holds what must survive a change of tab, since only the open tab is mounted and the others lose
 * their own state.
 */
function Properties({
  shape,
  model,
  given,
  fresh,
}: {
  shape: Shape;
  model: DxfModel;
  given: CadSettings;
  fresh?: boolean;
}) {
  const [tab, setTab] = useState<(typeof TABS)[number][0]>('General');
  const [settings, setSettings] = useState(given);
  // Builds on the settings of the current render. Two calls in one event would lose the first, so
  // fields that change together belong in one call.
  const set = (change: Partial<CadSettings>) => setSettings({ ...settings, ...change });
  const tabProps = { model, settings, set };
  // Cancel runs undo only for a drawing that was just inserted, where the insertion is the last
  // step. Otherwise dropping the working copy is enough, and an undo would take back some earlier
  // edit.
  return (
    <Dialog
      title={TITLE}
      width={540}
      onOk={() => changeCad(shape.id, model, settings)}
      onCancel={() => fresh && run('undo')}
      testid="cad-properties"
    >
      <TabStrip label={TITLE} tabs={TABS} value={tab} onChange={setTab} />
      {tab === 'General' && <General {...tabProps} />}
      {tab === 'Layer' && <Layers {...tabProps} />}
      {tab === 'Protection' && <Protection {...tabProps} />}
    </Dialog>
  );
}

/**
 * In lower case because it stands within a sentence. A unit that isn't in the list reads "not
 * set".
 */
const labelOf = (unit: string): string => (CAD_UNITS.find(([id]) => id === unit)?.[1] ?? 'not set').toLowerCase();

function General({ model, settings, set }: TabProps) {
  const { unit, ratio } = settings;
  // Keeps the ratio field open once Custom was picked, even while the ratio equals a listed scale.
  // It starts anew whenever the tab is opened again.
  const [custom, setCustom] = useState(false);
  // A page drawn at full size adds no entry of its own to the scales.
  const ofPage = pageRatio(store.docPage);
  const scales = [
    ...cadScales(unit),
    ...(ofPage === 1 ? [] : [[ofPage, `The page's scale (1:${cadNumber(ofPage)})`] as const]),
  ];
  // Options go by their position in `scales`. No match gives -1, which is also the value of
  // Custom, so an unlisted ratio shows the field by itself. The tolerance lets a calculated ratio
  // match its entry.
  const at = custom ? -1 : scales.findIndex(([listed]) => Math.abs(listed - ratio) < 1e-9);
  const options = [...scales.map(([, label], index) => [index, label] as const), [-1, 'Custom'] as const];
  const { x0, y0, x1, y1 } = model.ext;
  const onPage = realSize(model, unit);
  const paper = paperMeasure(store.docPage);
  // `onPage` holds real inches, which become a length on the page only here: 10 inches at ratio 2
  // give 5, then turned into the page's unit. The figures are for the whole drawing, whatever the
  // crop.
  const onPaper = (inches: number) => cadNumber(toUnits(paper, inches / ratio));
  // Picking Custom leaves the ratio as it is. For a listed scale the ratio is stored, not its
  // position, because the list changes with the unit.
  const choose = (index: number) => {
    setCustom(index < 0);
    if (index >= 0) set({ ratio: scales[index]![0] });
  };
  return (
    <>
      <GroupBox title="CAD drawing scale">
        <FormRow label="Scale">
          <Select value={at} options={options} onChange={choose} testid="cad-scale" />
        </FormRow>
        {at < 0 && (
          <FormRow label="Custom">
            1 :{' '}
            <NumberField
              value={ratio}
              min={0.001}
              step={1}
              width={100}
              onChange={value => value > 0 && set({ ratio: value })}
              testid="cad-ratio"
            />
          </FormRow>
        )}
      </GroupBox>
      <GroupBox title="CAD drawing units">
        <FormRow label="Units">
          <Select value={unit} options={CAD_UNITS} onChange={value => set({ unit: value })} testid="cad-units" />
        </FormRow>
        <p class="pane-hint">
          The file says its units are {labelOf(model.unit)}
          {model.units ? '' : ' (not set in the file, so Orvandel guessed)'}.
        </p>
      </GroupBox>
      <p>
        Drawing size: {cadNumber(x1 - x0)} × {cadNumber(y1 - y0)} {labelOf(unit)} ({onPaper(onPage.w)} ×{' '}
        {onPaper(onPage.h)} {unitOf(paper).abbr} on the page).
      </p>
    </>
  );
}

/**
 * The table has rows only for layers with something on them, while `view` is asked for every layer
 * of the model.
 */
function Layers({ model, settings, set }: TabProps) {
  const rows = layerCounts(model);
  const view = layerView(model, settings.layers);
  /** Only what differs from the file is kept. */
  const choose = (change: (choice: LayerChoice) => LayerChoice, only?: string) => {
    // Goes through all layers of the model, so Show All and Hide All also reach those without a
    // row. With `only` given, the others keep their present choice. A layer is left out when its
    // visibility is that of the file and it has no color of its own: hiding B stores just B, and
    // showing it again stores nothing.
    const chosen = model.layers.flatMap((layer): [string, LayerChoice][] => {
      const now = view.get(layer.name)!;
      const next = only === undefined || only === layer.name ? change(now) : now;
      return next.on === isShown(layer) && !next.color ? [] : [[layer.name, next]];
    });
    // Undefined instead of an empty object, so that taking back every choice leaves no `layers`
    // behind.
    set({ layers: chosen.length ? Object.fromEntries(chosen) : undefined });
  };
  return (
    <>
      <div class="solution-table">
        <table>
          <thead>
            <tr>
              {['Layer', 'Visible', 'Color', 'Items'].map(title => (
                <th key={title}>{title}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {rows.map(({ layer: { name, color }, count }) => {
              const choice = view.get(name)!;
              // A picked color is stored as it resolves under the current theme. Reset drops the
              // color but keeps the visibility, and without a choice the button shows the layer's
              // color from the file.
              return (
                <tr key={name}>
                  <td>{name}</td>
                  <td>
                    <input
                      type="checkbox"
                      aria-label={`Show layer ${name}`}
                      checked={choice.on}
                      onChange={event => {
                        const on = event.currentTarget.checked;
                        // Only visibility changes, so a hidden layer keeps its chosen color for
                        // when it is shown again.
                        choose(now => ({ ...now, on }), name);
                      }}
                    />
                  </td>
                  <td>
                    <ColorButton
                      value={choice.color ?? color}
                      title={`Color of layer ${name}`}
                      onPick={picked =>
                        picked && choose(({ on }) => ({ on, color: resolveColor(picked, store.theme) }), name)
                      }
                    />{' '}
                    {choice.color && (
                      <button
                        type="button"
                        class="button"
                        title="Use the color from the CAD drawing"
                        onClick={() => choose(({ on }) => ({ on }), name)}
                      >
                        Reset
                      </button>
                    )}
                  </td>
                  <td>{count}</td>
                </tr>
              );
            })}
          </tbody>
        </table>
      </div>
      <div class="solution-buttons">
        <button type="button" class="button" onClick={() => choose(now => ({ ...now, on: true }))}>
          Show All
        </button>
        <button type="button" class="button" onClick={() => choose(now => ({ ...now, on: false }))}>
          Hide All
        </button>
      </div>
    </>
  );
}

/**
 * The locks are optional, so a missing one shows as no tick. Clearing a tick stores false, which
 * `changeCad` treats as missing; the shape's protection itself changes only there.
 */
function Protection({ settings: { lockSize, lockDelete }, set }: TabProps) {
  return (
    <GroupBox title="Protection">
      <div>
        <Checkbox label="Lock size and position" checked={Boolean(lockSize)} onChange={on => set({ lockSize: on })} />
      </div>
      <div>
        <Checkbox
          label="Lock against deletion"
          checked={Boolean(lockDelete)}
          onChange={on => set({ lockDelete: on })}
        />
      </div>
    </GroupBox>
  );
}

// The name must match the one given to `store.openDialog` when a drawing is inserted or its
// properties are opened.
registerDialog('cadProperties', CadProperties);
