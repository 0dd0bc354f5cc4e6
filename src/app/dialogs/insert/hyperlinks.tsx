/*
 * Edits the list of hyperlinks of the primary shape. All edits go to a local list in which the
 * current link is found by its id; OK checks that list and passes it on through the hyperlink
 * command. The list that was there on opening is kept, and comparing against it by identity tells
 * whether anything was touched.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { Hyperlink } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { newId } from '../../lib/ids.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, type Option, Select } from '../../ui/form-controls.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { SelectFirst } from '../select-first.tsx';

const newLink = (): Hyperlink => ({ id: newId('hl'), address: '' });

/**
 * The description comes first, then the address, then the sub-address. The default link is marked
 * whatever its caption is.
 */
const captionOf = ({ desc, address, sub, isDefault }: Hyperlink): string =>
  `${desc || address || sub || '(empty)'}${isDefault ? ' (default)' : ''}`;

/** Fields that say nothing are left out. */
const filled = (link: Hyperlink): Hyperlink =>
  Object.fromEntries(Object.entries(link).filter(([, value]) => value)) as unknown as Hyperlink;

function Hyperlinks() {
  // Fixed on opening, so a later change of the selection does not swap the shape under the form.
  const [shape] = useState(store.primary);
  // A shape without links gets an empty one, so the form can be filled in at once. It is held in
  // state because ok compares by identity; a list built anew at each render would look like a
  // change.
  const [before] = useState(() => (shape?.links?.length ? shape.links : [newLink()]));
  const [links, setLinks] = useState<readonly Hyperlink[]>(before);
  const [currentId, setCurrent] = useState(links[0]?.id);
  if (!shape) return <SelectFirst title="Hyperlinks" width={540} />;

  const current = links.find(({ id }) => id === currentId);
  // Makes a new list and a new object for the current link. Even an edit that is typed and taken
  // back counts as a change for ok.
  const change = (fields: Partial<Hyperlink>) =>
    setLinks(links.map(link => (link === current ? { ...link, ...fields } : link)));
  // Making a link the default takes the mark from all others, while unticking it touches just the
  // current one.
  const setDefault = (isDefault: boolean) =>
    setLinks(
      links.map(link => (link === current ? { ...link, isDefault } : isDefault ? { ...link, isDefault: false } : link)),
    );
  const add = () => {
    const link = newLink();
    setLinks([...links, link]);
    setCurrent(link.id);
  };
  const remove = () => {
    // The first remaining link becomes current. When none is left there is no current link, and
    // the form disappears until New is pressed.
    const left = links.filter(link => link !== current);
    setLinks(left);
    setCurrent(left[0]?.id);
  };
  const browse = async () => {
    const filters = [{ name: 'All Files', extensions: ['*'] }];
    // Where there is no bridge this gives undefined, and the address stays as it is, just as when
    // no path comes back.
    const path = await bridge?.openDialog({ title: 'Link to File', filters });
    if (path) change({ address: path, isMade: false });
  };
  const ok = () => {
    // A description without a target is reported rather than dropped in silence. Links with
    // neither description nor target are filtered out below without a word.
    const lost = links.find(({ address, sub, desc }) => desc && !address && !sub);
    if (lost) {
      // Brings the incomplete link into the form, so that the message refers to what is on show.
      setCurrent(lost.id);
      store.showToast(`Enter an address for "${lost.desc}", or choose a page.`, 'error');
      // False refuses the OK; the command has not been run at this point.
      return false;
    }
    // Other selected shapes keep their own links when nothing was changed.
    if (links !== before) run('hyperlink', links.filter(({ address, sub }) => address || sub).map(filled));
    return true;
  };

  // Pages on which a master is edited are not offered as targets.
  const names = store.doc.pages.filter(page => !page.masterEdit).map(({ name }) => name);
  const { sub = '' } = current ?? {};
  // The first entry stands for no sub-address and is shown as "(none)".
  const pages: Option<string>[] = ['', ...names].map(name => [name, name || '(none)']);
  // It may lead to a shape of a page, or into a file.
  if (sub && !names.includes(sub)) pages.push([sub, sub]);
  return (
    <Dialog title="Hyperlinks" width={540} onOk={ok}>
      {current && (
        <>
          <FormRow label="Address">
            <span class="link-address">
              <TextField
                value={current.address ?? ''}
                onChange={address => change({ address, isMade: false })}
                width="100%"
                placeholder="A web address or a file"
                autofocus
              />
              <button type="button" class="button" onClick={browse}>
                Browse...
              </button>
            </span>
          </FormRow>
          <FormRow label="Sub-address (page)">
            <Select value={sub} options={pages} onChange={sub => change({ sub })} width={230} />
          </FormRow>
          <FormRow label="Description">
            <TextField value={current.desc ?? ''} onChange={desc => change({ desc })} width="100%" />
          </FormRow>
          <div>
            <Checkbox
              label="Open in new window"
              checked={current.newWindow ?? false}
              onChange={newWindow => change({ newWindow })}
            />
          </div>
          <div>
            <Checkbox
              label="Default (double-click follows it)"
              checked={current.isDefault ?? false}
              onChange={setDefault}
            />
          </div>
        </>
      )}
      <div class="list-and-buttons link-list">
        <ListBox
          label="Hyperlinks"
          value={currentId}
          options={links.map(link => [link.id, captionOf(link)] as const)}
          onChange={setCurrent}
          height={110}
        />
        <div class="button-column">
          <button type="button" class="button" onClick={add}>
            New
          </button>
          <button type="button" class="button" disabled={!current} onClick={remove}>
            Delete
          </button>
        </div>
      </div>
    </Dialog>
  );
}

registerDialog('hyperlink', Hyperlinks);
