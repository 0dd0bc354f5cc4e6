/*
 * Shows a dialog for editing a House of Quality and registers it as the editor of the 'hoq'
 * figure. The shape is looked up once on opening, and its title and matrix are copied into local
 * state. Each edit builds a new house object from the current one, so the shape's own data stays
 * as it is while the user types. FigureDialog gets the finished house through the data callback
 * and the title separately, because the title is the shape's text and no part of the matrix.
 */
import { useState } from 'preact/hooks';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { QUALITY_SIGNS, SAMPLE_HOUSE } from '../../generators/business/quality-matrix.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { editedFigure, FigureDialog, registerFigure } from './figure.tsx';

/**
 * A cell without a relation is a space, not an empty string: the relations of a need are one
 * string with a character for each measure, and an empty cell must still take up its place there.
 */
const SIGNS: readonly Option<string>[] = [[' ', '–'], ...QUALITY_SIGNS.map(sign => [sign, sign] as const)];

/** A text with another one in one of its places. */
const withText = (texts: readonly string[], at: number, text: string): string[] =>
  texts.map((old, i) => (i === at ? text : old));

function QualityHouseDialog({ id }: { id?: string }) {
  // The initializer runs on the first render only, so a selection that changes later doesn't swap
  // the shape under the open dialog.
  const [shape] = useState(() => editedFigure('hoq', id));
  const [title, setTitle] = useState(() => plainTextOf(shape));
  // The shape's fields replace those of the sample one by one. A shape without data, or no shape
  // at all, starts as the whole sample.
  const [house, setHouse] = useState(() => ({ ...SAMPLE_HOUSE, ...shape?.sol?.hoq }));
  const { needs, weights, measures, relations } = house;
  // Rows may be missing or shorter than the measures: charAt gives an empty string past the end,
  // and both cases read as a space.
  const signAt = (row: number, column: number) => relations[row]?.charAt(column) || ' ';
  const setSign = (row: number, column: number, sign: string) => {
    // Writes the whole row anew with one sign for each measure, which fills gaps in short rows.
    // With three measures and the row "A", setting column 2 to "B" gives "A B". This relies on
    // signs of a single character, since signAt finds them by position.
    const signs = measures.map((_, i) => (i === column ? sign : signAt(row, i))).join('');
    // Goes through the needs and not the old relations, so a row beyond the end of the stored ones
    // can be set too; rows still missing become empty strings.
    setHouse({ ...house, relations: needs.map((_, i) => (i === row ? signs : (relations[i] ?? ''))) });
  };
  return (
    <FigureDialog
      figure="hoq"
      title="House of Quality"
      width={860}
      missing="Select a House of Quality first."
      step="Edit House of Quality"
      id={id}
      data={() => house}
      titleText={title}
    >
      <FormRow label="Title">
        <TextField value={title} onChange={setTitle} width="100%" label="Title" />
      </FormRow>
      <div class="solution-table">
        <table>
          <thead>
            <tr>
              <th>Customer Needs</th>
              {measures.map((measure, column) => (
                <th key={column}>
                  <TextField
                    value={measure}
                    onChange={text => setHouse({ ...house, measures: withText(measures, column, text) })}
                    width={80}
                    label={`Measure ${column + 1}`}
                  />
                </th>
              ))}
              <th>Weight</th>
            </tr>
          </thead>
          <tbody>
            {needs.map((need, row) => (
              <tr key={row}>
                <td>
                  <TextField
                    value={need}
                    onChange={text => setHouse({ ...house, needs: withText(needs, row, text) })}
                    width={170}
                    label={`Need ${row + 1}`}
                  />
                </td>
                {measures.map((measure, column) => (
                  <td key={column}>
                    <Select
                      value={signAt(row, column)}
                      options={SIGNS}
                      onChange={sign => setSign(row, column, sign)}
                      width={80}
                      label={`${need}, ${measure}`}
                    />
                  </td>
                ))}
                <td>
                  <TextField
                    value={weights[row] ?? ''}
                    onChange={text => setHouse({ ...house, weights: withText(weights, row, text) })}
                    width={50}
                    label={`Weight of ${need}`}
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

registerFigure('hoq', 'qualityHouse', QualityHouseDialog);
