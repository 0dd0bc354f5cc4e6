import { formulaLiteral } from '../../core/formula/text.ts';
import { textValue } from '../../core/formula/value.ts';
import { isChartPart } from '../../core/model/chart-part.ts';
import { store } from '../../core/store/store.ts';
import { useStoreValue } from '../../core/store/use-store.ts';
import type { DataField, Shape } from '../../core/types/index.ts';
import { TaskPane } from '../../panes/docking/task-pane.tsx';
import { useTyping } from '../../panes/typing.ts';
import { noteStep, run } from '../../ui/commands.ts';
import { FormRow } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { registerPane } from '../../ui/pane-registry.ts';
import { captionOf } from '../fields.ts';
import { recordsetById } from '../recordsets/commands.ts';
import { DataFieldInput } from '../shape-data/data-field-input.tsx';
import '../shape-data/shape-data.css';
import { shapeTitle } from '../shape-data/shape-data-dialog.tsx';

/** The shapes of a selection that the user means: its steps, if there are any, and not what these stand on or what joins them. */
function meant(shapes: readonly Shape[]): readonly Shape[] {
  const steps = shapes.filter(shape => !isChartPart(shape) && !(shape.conn?.begin && shape.conn.end));
  return steps.length > 0 ? steps : shapes;
}

/** The fields that all the shapes have, as the first one has them. */
function commonFields([first, ...others]: readonly Shape[]): DataField[] {
  const has = (key: string) => others.every(({ data }) => data?.some(field => field.key === key));
  return (first?.data ?? []).filter(({ key, hidden }) => !hidden && has(key));
}

/** Gives a field of the shapes another value. */
function setValue(shapes: readonly Shape[], key: string, value: string, merge: string | undefined): void {
  store.exec(
    'Shape Data',
    (_, page) => {
      for (const { id, data } of shapes) {
        const at = data?.findIndex(field => field.key === key) ?? -1;
        if (at >= 0 && data![at]!.value !== value) page.shapes[id]!.data![at]!.value = value;
      }
    },
    { merge },
  );
  // The command writes to one shape.
  const isOne = shapes.length === 1 && store.sel.join() === shapes[0]!.id;
  if (isOne) noteStep('setCellFormula', { cell: `Prop.${key}`, formula: formulaLiteral(textValue(value)) });
}

function ShapeDataPane() {
  const shapes = meant(useStoreValue(store => store.selShapes));
  const typing = useTyping();
  const [first] = shapes;
  const title = shapes.length > 1 ? `${shapes.length} shapes` : first && shapeTitle(store.doc, first);
  const fields = commonFields(shapes);
  const nothing =
    shapes.length > 1
      ? 'The selected shapes have no shape data in common.'
      : 'No shape data. Right-click the shape and choose Data > Define Shape Data.';
  const { rs, row = '' } = first?.dlink ?? {};
  return (
    <TaskPane
      id="shapeData"
      title={title ? `Shape Data - ${title}` : 'Shape Data'}
      tools={
        <>
          <IconButton icon="layers" tip="Shape Data Sets" onClick={() => run('shapeDataSets')} />
          <IconButton icon="settings" tip="Define Shape Data" onClick={() => run('defineShapeData')} />
        </>
      }
    >
      {!first && <p class="pane-hint">Select a shape to see its shape data.</p>}
      {first && fields.length === 0 && <p class="pane-hint">{nothing}</p>}
      {/* Each selection has fields of its own, so that nothing typed for one shape is taken for another. */}
      <div key={shapes.map(({ id }) => id).join()} class="pane-form data-form" onFocusOut={() => typing.leave()}>
        {fields.map(field => (
          <div key={field.key} title={field.prompt || captionOf(field)}>
            <FormRow label={captionOf(field)}>
              <DataFieldInput
                field={field}
                whole
                // A date changes with every part of it that is typed.
                onChange={value => setValue(shapes, field.key, value, field.type === 'date' ? typing.merge : undefined)}
              />
            </FormRow>
          </div>
        ))}
      </div>
      {rs && (
        <p class="pane-hint">
          Linked to {recordsetById(rs)?.name ?? 'a data source'}, row {row.replace(/^r/, '')}.
        </p>
      )}
    </TaskPane>
  );
}

registerPane({ id: 'shapeData', title: 'Shape Data', icon: 'shapeData', view: ShapeDataPane });
