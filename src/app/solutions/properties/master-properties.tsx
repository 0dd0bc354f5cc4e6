/*
 * Shows one dialog for three tasks: describing a master of the drawing, describing one of a user's
 * stencil, and making a new master. The props choose the task, and OK takes the matching way: an
 * edit of the document, a save of the stencil, or a new master that is then opened for editing.
 */
import { useState } from 'preact/hooks';
import { applyChange } from '../../core/cells/cell.ts';
import { store } from '../../core/store/store.ts';
import { reasonOf } from '../../lib/reason.ts';
import { describeUserMaster } from '../../library/user-stencils/my-shapes.ts';
import { userStencil } from '../../library/user-stencils/user-stencil.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow } from '../../ui/form-controls.tsx';

const NEW_MASTER = { kind: 'shape', w: 1, h: 0.75, geom: { t: 'preset', p: 'rect' }, stencil: 'document' } as const;

interface Which {
  id?: string;
  /** The user's stencil that has the master; the drawing has others. */
  stencil?: string;
  create?: boolean;
}

function MasterProperties({ id = '', stencil, create = false }: Which) {
  const { masters } = store.doc;
  // Only own keys count, so an id such as "constructor" finds no master.
  const inDrawing = Object.hasOwn(masters, id) && !create ? masters[id] : undefined;
  const master = stencil ? userStencil(stencil)?.masters.find(each => each.id === id) : inDrawing;
  // A proposal for a new master: with four in the drawing it is Master.5.
  const [name, setName] = useState(master?.name ?? `Master.${Object.keys(masters).length + 1}`);
  const [prompt, setPrompt] = useState(master?.prompt ?? '');
  const [keywords, setKeywords] = useState(master?.keywords ?? '');
  // Stands after the hooks, which have to run in the same order at each render.
  if (!master && !create) {
    return (
      <Dialog title="Master Properties" width={420} noOk>
        <p>{stencil ? 'The stencil' : 'The drawing'} doesn't hold this master any more.</p>
      </Dialog>
    );
  }

  const ok = () => {
    // A field left blank becomes undefined rather than an empty text.
    const given = {
      name: name.trim(),
      prompt: prompt.trim() || undefined,
      keywords: keywords.trim() || undefined,
    };
    if (!given.name) return false;
    if (stencil) {
      const { name, prompt, keywords } = given;
      // Blank fields are left out altogether here, unlike in the changes to the drawing's own
      // masters.
      const names = { name, ...(prompt && { prompt }), ...(keywords && { keywords }) };
      // Not awaited: OK returns before the stencil is saved, and a failure shows as a toast.
      describeUserMaster(stencil, id, names).catch(error =>
        store.showToast(`Couldn't save the stencil: ${reasonOf(error)}`, 'error'),
      );
      return true;
    }
    if (!create) {
      store.execDoc('Master Properties', doc => void applyChange(doc.masters[id]!, given));
      return true;
    }
    // The time in milliseconds, in base 36, keeps ids of masters made one after another apart.
    const made = `doc.${Date.now().toString(36)}`;
    // Adding the master and opening it for editing count as one step.
    store.asOneStep(() => {
      store.execDoc('New Master', doc => {
        doc.masters[made] = { id: made, name: given.name, ...NEW_MASTER };
        applyChange(doc.masters[made], given);
      });
      if (Object.hasOwn(store.doc.masters, made)) run('editMaster', made);
    });
    return true;
  };
  return (
    <Dialog title={create ? 'New Master' : 'Master Properties'} width={420} onOk={ok}>
      <FormRow label="Name">
        <TextField value={name} onChange={setName} width="100%" autofocus testid="master-name" />
      </FormRow>
      <FormRow label="Prompt">
        <TextField value={prompt} onChange={setPrompt} width="100%" testid="master-prompt" />
      </FormRow>
      <FormRow label="Keywords">
        <TextField value={keywords} onChange={setKeywords} width="100%" testid="master-keywords" />
      </FormRow>
      <p class="pane-hint">
        The prompt appears when you point at the master in the Shapes window. Keywords help Search find it.
      </p>
    </Dialog>
  );
}

registerDialog('masterProps', MasterProperties);
