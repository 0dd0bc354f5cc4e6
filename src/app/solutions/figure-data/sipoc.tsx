/*
 * Shows a dialog with one multiline field for each column name in SIPOC and registers it as the
 * editor of the 'sipoc' figure. The texts are read from the shape once, on opening, and kept in
 * the order of SIPOC, so a position stands for a column.
 */
import { useState } from 'preact/hooks';
import { plainTextOf } from '../../core/model/rich-text.ts';
import { SIPOC } from '../../generators/business/quality-matrix.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { editedFigure, FigureDialog, registerFigure } from './figure.tsx';

function SipocDialog({ id }: { id?: string }) {
  const [shape] = useState(() => editedFigure('sipoc', id));
  // Tables of older drawings have one text for all of their columns.
  const isOld = shape !== undefined && !shape.sol?.sipoc;
  // Columns without a stored text start empty. For an old table, its single text goes into the
  // first column, so it stays in view and can be spread over the others by hand.
  const [texts, setTexts] = useState<readonly string[]>(() =>
    SIPOC.map((_, i) => shape?.sol?.sipoc?.[i] ?? (isOld && i === 0 ? plainTextOf(shape) : '')),
  );
  return (
    <FigureDialog
      figure="sipoc"
      title="SIPOC"
      width={460}
      missing="Select a SIPOC table first."
      step="Edit SIPOC"
      id={id}
      data={() => [...texts]}
      takesText={isOld}
    >
      {SIPOC.map((name, column) => (
        <FormRow key={name} label={name}>
          <TextField
            value={texts[column] ?? ''}
            onChange={text => setTexts(texts.map((old, i) => (i === column ? text : old)))}
            multiline
            rows={3}
            width="100%"
            label={name}
          />
        </FormRow>
      ))}
    </FigureDialog>
  );
}

registerFigure('sipoc', 'sipoc', SipocDialog);
