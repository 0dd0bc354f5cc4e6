/*
 * Edits a fishbone diagram as an effect and a table of categories, each with its causes as lines
 * of text. The dialog turns the stored lists into rows when it opens, keeps every edit in its own
 * state, and lets fishboneOf turn the rows back into clean data when FigureDialog writes them. A
 * double-click on a fishbone opens it.
 */
import { useState } from 'preact/hooks';
import type { Fishbone } from '../../generators/business/fishbone.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { IconButton } from '../../ui/icon-button.tsx';
import { usePastedCells } from '../../ui/pasted-cells.ts';
import { editedFigure, FigureDialog, registerFigure } from './figure.tsx';

/**
 * A category as it is typed, spaces and blank lines included; tidying waits for fishboneOf, so
 * that it does not disturb the typing.
 */
interface Row {
  name: string;
  /** One cause a line. */
  causes: string;
}

/** What the rows of the dialog say. */
export function fishboneOf(effect: string, rows: readonly Row[]): Fishbone {
  // Blank lines are no causes: 'Training\n\n Shifts ' gives ['Training', 'Shifts'].
  const lines = (text: string) =>
    text
      .split('\n')
      .map(line => line.trim())
      .filter(Boolean);
  const categories = rows
    .map(({ name, causes }) => ({ name: name.trim(), causes: lines(causes) }))
    .filter(({ name, causes }) => name || causes.length > 0)
    .map(({ name, causes }) => ({ name: name || 'Category', causes }));
  // The effect is never left blank, but the list of categories may be empty.
  return { effect: effect.trim() || 'Effect', categories };
}

function FishboneDialog({ id }: { id?: string }) {
  // Read once on opening. It is undefined when no fishbone is selected, and the defaults below
  // then keep the state valid while FigureDialog shows its message.
  const [before] = useState(() => editedFigure('fishbone', id)?.sol?.fishbone);
  const [effect, setEffect] = useState(before?.effect ?? 'Effect');
  // The reverse of `lines` above: causes are joined with line breaks, and a category without any
  // gets an empty text.
  const [rows, setRows] = useState<readonly Row[]>(() =>
    (before?.categories ?? []).map(({ name, causes }) => ({ name, causes: (causes ?? []).join('\n') })),
  );
  const set = (at: number, more: Partial<Row>) => setRows(rows.map((row, i) => (i === at ? { ...row, ...more } : row)));
  // Counts the rows as they are now: with three present, the new one is 'Category 4'. After a
  // removal this can repeat a name, which does no harm as rows are found by place.
  const add = () => setRows([...rows, { name: `Category ${rows.length + 1}`, causes: '' }]);
  const paste = usePastedCells(add);
  return (
    <FigureDialog
      figure="fishbone"
      title="Fishbone Diagram"
      width={560}
      missing="Select a fishbone diagram first."
      step="Edit Fishbone"
      id={id}
      data={() => fishboneOf(effect, rows)}
      extra={
        <button type="button" class="button" onClick={add}>
          Add Category
        </button>
      }
    >
      <FormRow label="Effect (the problem)">
        <TextField value={effect} onChange={setEffect} width="100%" testid="fishbone-effect" />
      </FormRow>
      <div class="solution-table">
        <table onPaste={paste}>
          <thead>
            <tr>
              <th>Category</th>
              <th>Causes, one per line</th>
              <td />
            </tr>
          </thead>
          <tbody>
            {rows.map(({ name, causes }, i) => (
              <tr key={i}>
                <td>
                  <TextField value={name} onChange={name => set(i, { name })} width={150} label="Category" />
                </td>
                <td>
                  <TextField
                    value={causes}
                    onChange={causes => set(i, { causes })}
                    multiline
                    rows={3}
                    width={280}
                    label="Causes"
                  />
                </td>
                <td>
                  <IconButton
                    icon="x"
                    tip="Remove category"
                    onClick={() => setRows(rows.filter((_, at) => at !== i))}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </FigureDialog>
  );
}

registerFigure('fishbone', 'fishbone', FishboneDialog);
