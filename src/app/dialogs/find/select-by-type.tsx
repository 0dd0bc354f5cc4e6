/*
 * Registers a dialog that selects shapes on the current page by what they count as. The radio
 * buttons pick a way, its function in KINDS turns a shape into a list of ids, and OK selects the
 * shape if at least one of those ids is still checked. Until OK the choices live in the dialog's
 * own state, and the selection in the store stays as it is.
 */
import { useState } from 'preact/hooks';
import { isChartPart } from '../../core/model/chart-part.ts';
import { isSelectable } from '../../core/pages/touch.ts';
import { store } from '../../core/store/store.ts';
import type { Shape } from '../../core/types/index.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, GroupBox, type Option, RadioGroup } from '../../ui/form-controls.tsx';

type By = 'type' | 'role' | 'layer';

const WAYS: readonly Option<By>[] = [
  ['type', 'Shape type'],
  ['role', 'Shape role'],
  ['layer', 'Layer'],
];

const TYPES = [
  ['shape', 'Shapes'],
  ['group', 'Groups'],
  ['image', 'Pictures'],
  ['line', 'Connectors'],
  ['container', 'Containers'],
] as const;

const ROLES = [
  ['line', 'Connector'],
  ['container', 'Container'],
  ['callout', 'Callout'],
  ['none', 'No special role'],
] as const;

const NO_LAYER = '';

/** Phases hold steps as lanes do. */
const holds = (shape: Shape): boolean => shape.cont !== undefined || isChartPart(shape);

/** What a shape counts as, by each way; it is selected when any of it is checked. */
const KINDS: Record<By, (shape: Shape) => readonly string[]> = {
  // A plain shape that holds others counts as a container instead of a shape, while a group that
  // does so keeps both ids. A shape with a picture gives "shape" and "image", so unchecking Shapes
  // alone still selects it.
  type: shape => [
    ...(shape.kind === 'shape' && holds(shape) ? [] : [shape.kind]),
    ...(shape.image ? ['image'] : []),
    ...(holds(shape) ? ['container'] : []),
  ],
  role: shape => {
    const { kind, callout } = shape;
    const roles = [kind === 'line' && 'line', holds(shape) && 'container', callout && 'callout'].filter(
      Boolean,
    ) as string[];
    return roles.length ? roles : ['none'];
  },
  layer: ({ layers }) => (layers?.length ? layers : [NO_LAYER]),
};

function SelectByType() {
  const [by, setBy] = useState<By>('type');
  // Holds what is unchecked, so everything starts checked. The keys carry the way, as in
  // "type:line" and "role:line", so that one way's boxes don't change another's.
  const [off, setOff] = useState<readonly string[]>([]);
  const { layers } = store.docPage;
  const choices: Record<By, readonly Option<string>[]> = {
    type: TYPES,
    role: ROLES,
    layer: [[NO_LAYER, 'No layer'], ...layers.map(({ id, name }) => [id, name] as const)],
  };
  const keyOf = (id: string) => `${by}:${id}`;
  const ok = () => {
    const page = store.docPage;
    const isWanted = (shape: Shape) => KINDS[by](shape).some(id => !off.includes(keyOf(id)));
    // Goes through the top level of the page: shapes inside a group or container are not selected
    // by themselves.
    store.select(page.root.filter(id => isSelectable(page, page.shapes[id]!) && isWanted(page.shapes[id]!)));
  };
  return (
    <Dialog title="Select by Type" width={420} onOk={ok}>
      <RadioGroup value={by} options={WAYS} onChange={setBy} />
      <GroupBox title={WAYS.find(([id]) => id === by)![1]}>
        {choices[by].map(([id, label]) => (
          <div key={keyOf(id)}>
            <Checkbox
              label={label}
              checked={!off.includes(keyOf(id))}
              onChange={on => setOff(on ? off.filter(other => other !== keyOf(id)) : [...off, keyOf(id)])}
            />
          </div>
        ))}
      </GroupBox>
    </Dialog>
  );
}

registerDialog('selectByType', SelectByType);
