/*
 * Edits a working copy of one data source's refresh settings, its source file and the column that
 * identifies its rows. The fields change only this copy; OK hands the whole of it to the
 * configureRefresh command, so closing the dialog otherwise leaves the document's settings alone.
 * Picking another source replaces the copy with that source's stored settings. A newly picked file
 * is noted at once, before OK, while permission to read is asked for only if the refresh is to run
 * by itself.
 */
import { useState } from 'preact/hooks';
import { store } from '../../../core/store/store.ts';
import type { Recordset } from '../../../core/types/index.ts';
import { bridge } from '../../../lib/bridge.ts';
import { DATA_FILES } from '../../../lib/tables/pick-data-file.ts';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { NumberField } from '../../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, Select } from '../../../ui/form-controls.tsx';
import { NameRow } from '../../name-row.tsx';
import { mayRead, noteSource } from '../known-sources.ts';
import './data-dialogs.css';

/**
 * Flattens a data source into the values that the form edits. A source without refresh settings
 * gets 0 minutes, which means off, and both checkboxes unchecked, so the fields never have to deal
 * with undefined.
 */
const settingsOf = ({ id, source, key, refresh = {} }: Recordset) => ({
  id,
  source,
  key,
  every: refresh.every ?? 0,
  onOpen: refresh.onOpen === true,
  keepEdits: refresh.keepEdits === true,
});

/** Sets when a data source is refreshed, from where, and what identifies its rows. */
function ConfigureRefresh() {
  const { recordsets } = store.doc;
  // Starts with the first data source, or with undefined if the drawing has none.
  const [settings, setSettings] = useState(recordsets[0] && settingsOf(recordsets[0]));
  // Looked up by id on each render, so that the column names below come from the document as it is
  // now and not from the copy. If the source is no longer there, the message about missing data is
  // shown instead.
  const recordset = recordsets.find(({ id }) => id === settings?.id);
  if (!settings || !recordset) {
    return (
      <Dialog title="Configure Refresh" width={480} noOk>
        <p>There is no external data in this drawing yet.</p>
      </Dialog>
    );
  }
  const set = (change: Partial<typeof settings>) => setSettings({ ...settings, ...change });
  const choose = (id: string) => setSettings(settingsOf(recordsets.find(other => other.id === id)!));
  const changeSource = async () => {
    const source = await bridge?.openDialog({ title: 'Change Data Source', filters: DATA_FILES });
    // Without the bridge, or when no file is chosen, the source stays as it was.
    if (!source) return;
    noteSource(source);
    set({ source });
  };
  const ok = async () => {
    // A file that is only refreshed by hand passes without the question, as does pasted data,
    // which has no file. With a source file and 15 minutes set, a refusal ends here with false and
    // the command does not run.
    if (settings.source && (settings.every > 0 || settings.onOpen) && !(await mayRead(settings.source))) return false;
    run('configureRefresh', settings);
    return true;
  };
  return (
    <Dialog title="Configure Refresh" width={480} onOk={ok}>
      <FormRow label="Data source">
        <Select
          value={settings.id}
          options={recordsets.map(({ id, name }) => [id, name] as const)}
          onChange={choose}
          width="100%"
          testid="refresh-source"
        />
      </FormRow>
      <FormRow label="Source file">
        <span class="source-path" title={settings.source}>
          {settings.source || 'Pasted data (no file to refresh from)'}
        </span>
        <button type="button" class="button" onClick={changeSource}>
          Change...
        </button>
      </FormRow>
      <GroupBox title="Automatic refresh">
        <FormRow label="Refresh every (minutes, 0 = off)">
          <NumberField
            value={settings.every}
            min={0}
            max={1440}
            onChange={every => set({ every })}
            testid="refresh-every"
          />
        </FormRow>
        <Checkbox
          label="Refresh when the drawing opens"
          checked={settings.onOpen}
          onChange={onOpen => set({ onOpen })}
          testid="refresh-on-open"
        />
      </GroupBox>
      <GroupBox title="Unique identifier">
        <NameRow
          label="Rows are identified by"
          names={recordset.columns}
          value={settings.key}
          onChange={key => set({ key })}
          testid="refresh-key"
        />
        <p class="pane-hint">
          Shapes stay linked to the same rows when the data changes, as long as this column stays unique.
        </p>
      </GroupBox>
      <Checkbox
        label="Keep my changes to shape data when refreshing (don't overwrite them)"
        checked={settings.keepEdits}
        onChange={keepEdits => set({ keepEdits })}
        testid="refresh-keep"
      />
    </Dialog>
  );
}

registerDialog('configureRefresh', ConfigureRefresh);
