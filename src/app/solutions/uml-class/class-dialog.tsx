/*
 * Lets the user edit a whole UML class in one form, as a counterpart to typing its rows on the
 * canvas. The fields start from the rows of the class and live in local state, with one line of
 * text for each attribute or operation. Only OK writes them back, through `changeClass` as a
 * single step.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';
import { changeClass } from './row-edit.ts';
import { umlOf } from './rows.ts';

/**
 * Blank lines make no rows: " a\n\n b " gives ["a", "b"].
 */
const lines = (text: string): string[] =>
  text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);

function ClassDialog({ id }: { id?: string }) {
  // Read once on mount, so a later change of selection doesn't switch the dialog to another shape.
  const [shape] = useState(() => (id === undefined ? store.primary : store.docPage.shapes[id]));
  const [uml] = useState(() => (shape ? umlOf(shape) : undefined));
  const [name, setName] = useState(uml?.name ?? '');
  const [stereo, setStereo] = useState(uml?.stereo ?? '');
  const [attrs, setAttrs] = useState(uml?.attrs.join('\n') ?? '');
  const [ops, setOps] = useState(uml?.ops.join('\n') ?? '');
  const ok = () => {
    // The shape may be gone by now, and `changeClass` needs it on the page. `isSized` can be left
    // out here because `setUml` carries it over.
    if (shape && store.docPage.shapes[shape.id])
      changeClass('UML Class', shape, { name, ...(stereo && { stereo }), attrs: lines(attrs), ops: lines(ops) });
  };
  return (
    <Dialog title="UML Class" width={460} noOk={!shape} onOk={ok}>
      {shape ? (
        <>
          <FormRow label="Name">
            <TextField value={name} onChange={setName} width="100%" autofocus testid="uml-name" />
          </FormRow>
          <FormRow label="Stereotype">
            <TextField
              value={stereo}
              onChange={setStereo}
              placeholder="interface, abstract..."
              width="100%"
              testid="uml-stereo"
            />
          </FormRow>
          <FormRow label="Attributes (one per line)" wide>
            <TextField value={attrs} onChange={setAttrs} multiline rows={5} width="100%" testid="uml-attrs" />
          </FormRow>
          <FormRow label="Operations (one per line)" wide>
            <TextField value={ops} onChange={setOps} multiline rows={4} width="100%" testid="uml-ops" />
          </FormRow>
        </>
      ) : (
        <p>Select a class first.</p>
      )}
    </Dialog>
  );
}

registerDialog('umlClass', ClassDialog);
