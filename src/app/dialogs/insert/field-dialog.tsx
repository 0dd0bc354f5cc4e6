/*
 * Lets the user choose a field by category and name, or write a formula, and inserts it into the
 * text. Each render builds the field from the current choices and works out a sample against the
 * shape, so the preview and what OK hands to insertField are the same. The shape and its
 * categories are fixed on opening.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { fieldText } from '../../core/text/field.ts';
import type { Field, Shape } from '../../core/types/index.ts';
import { fieldContext } from '../../render/field-context.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, Select } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { DATE_FORMATS, FIELD_FORMATS, fieldCategories } from './field-choices.ts';
import './insert.css';

/**
 * Marks the last entry of the list; it is never used as a format picture itself.
 */
const CUSTOM = 'custom';
const FORMATS = [...FIELD_FORMATS, [CUSTOM, 'Custom...'] as const];
/**
 * Not among the listed pictures, so the select goes on showing Custom for it.
 */
const FIRST_CUSTOM = '0.0';

const HINT = 'For example =Width*2, =User.Cost*1.08 or =PAGENAME(). Format pictures: 0.00, #,##0, 0.0 u, yyyy-mm-dd.';

/** What fields show where no shape is selected: the text box that is made for them. */
const NO_SHAPE: Shape = { id: 's0', kind: 'shape', name: '', x: 0, y: 0, w: 1, h: 1 };

/** Dates have formats; a time has one form. */
const HAS_DATE: ReadonlySet<string> = new Set(['date', 'datetime']);

const isListed = (format: string) => FIELD_FORMATS.some(([picture]) => picture === format);

function FieldDialog() {
  // While a text is edited its shape counts, otherwise the primary selected one. With neither, the
  // sample is worked out for NO_SHAPE.
  const [shape] = useState(() => (store.editing ? store.docPage.shapes[store.editing.id] : store.primary));
  const [categories] = useState(() => fieldCategories(shape));
  const [category, setCategory] = useState(categories[0]!);
  const [choice, setChoice] = useState(0);
  const [formula, setFormula] = useState('=Width');
  const [picture, setPicture] = useState('');
  // Needed when Custom is chosen while the picture is a listed one such as 0.00: the picture alone
  // would switch the select back to that entry.
  const [isCustom, setCustom] = useState(false);
  const [dateFormat, setDateFormat] = useState('');

  const { type, arg } = category.fields[choice]!;
  const isFormula = type === 'formula';
  // Formula pictures and date formats are kept apart, so a format chosen for one kind of field
  // does not leak into another when the choice changes.
  const fmt = isFormula ? picture : HAS_DATE.has(type) ? dateFormat : '';
  // The equals sign is only a way of writing: "=Width*2" is kept as "Width*2".
  const wanted = isFormula ? formula.trim().replace(/^=/, '') : arg;
  // The argument is left out only when undefined, so an emptied formula still has one. A format is
  // left out whenever none is set.
  const field: Field = { type, ...(wanted !== undefined && { arg: wanted }), ...(fmt && { fmt }) };
  const sample = fieldText(field, fieldContext(store.doc, store.docPage, store.fileName)(shape ?? NO_SHAPE));

  const chooseFormat = (format: string) => {
    setCustom(format === CUSTOM);
    if (format !== CUSTOM) setPicture(format);
    else if (!picture) setPicture(FIRST_CUSTOM);
  };
  // Discards the result of run, so that the dialog gets no return value from this handler.
  const ok = () => void run('insertField', { f: field, sample });
  return (
    <Dialog title="Field" width={520} onOk={ok}>
      <div class="field-lists">
        <div>
          <h3>Category</h3>
          <ListBox
            label="Category"
            value={category.name}
            options={categories.map(({ name }) => [name, name] as const)}
            onChange={name => {
              setCategory(categories.find(other => other.name === name)!);
              // The choice is an index into the category. Index 3 exists in Document Info with its
              // four fields but not in Page Info with three, and reading the field would fail.
              setChoice(0);
            }}
            height={210}
            autofocus
          />
        </div>
        <div>
          <h3>Field name</h3>
          <ListBox
            label="Field name"
            value={choice}
            options={category.fields.map(({ name }, i) => [i, name] as const)}
            onChange={setChoice}
            height={210}
          />
        </div>
      </div>
      {isFormula && (
        <>
          <FormRow label="Custom formula">
            <TextField value={formula} onChange={setFormula} width="100%" />
          </FormRow>
          <FormRow label="Data format">
            <Select
              value={isCustom || !isListed(picture) ? CUSTOM : picture}
              options={FORMATS}
              onChange={chooseFormat}
              width={190}
            />
            <TextField value={picture} onChange={setPicture} width={120} label="Format picture" />
          </FormRow>
          <p class="muted">{HINT}</p>
        </>
      )}
      {HAS_DATE.has(type) && (
        <FormRow label="Format">
          <Select value={dateFormat} options={DATE_FORMATS} onChange={setDateFormat} width={230} />
        </FormRow>
      )}
      <p class="field-sample" role="status">
        Sample: {sample}
      </p>
    </Dialog>
  );
}

registerDialog('field', FieldDialog, { keepsTyping: true });
