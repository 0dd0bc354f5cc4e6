/*
 * Lets the user pick commands for the Quick Access Toolbar from a list that can be filtered. The
 * toolbar is the `qat` list of ids in the settings, and Add, Remove and Reset replace it through
 * `set`; just the filter and the two selections are kept here.
 */
import { useState } from 'preact/hooks';
import { DEFAULT_SETTINGS } from '../../core/store/settings.ts';
import { TextField } from '../../ui/fields.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { commandLabel, commandRow, commandRows } from './command-rows.tsx';
import type { OptionsPage } from './page.ts';

export function QuickAccess({ settings: { qat }, set }: OptionsPage) {
  const [filter, setFilter] = useState('');
  const [command, choose] = useState<string | null>(null);
  const [shown, select] = useState<string | null>(null);
  // A command that is there already isn't added again, but it is selected either way, which shows
  // where it stands.
  const add = (id: string) => {
    if (!qat.includes(id)) set({ qat: [...qat, id] });
    select(id);
  };
  // After Remove the selection still names the command that went, so the button also checks that
  // the id is in the list. Add is off without a chosen command, which is what makes `command!`
  // hold.
  return (
    <div class="two-lists">
      <div>
        <TextField value={filter} onChange={setFilter} placeholder="Search commands" width="100%" testid="qat-filter" />
        <ListBox
          label="Commands"
          options={commandRows(filter, true)}
          value={command}
          onChange={choose}
          onPick={add}
          height={430}
          testid="qat-commands"
        />
      </div>
      <div class="button-column">
        <button type="button" class="button" disabled={command === null} onClick={() => add(command!)}>
          Add &gt;&gt;
        </button>
        <button
          type="button"
          class="button"
          disabled={shown === null || !qat.includes(shown)}
          onClick={() => set({ qat: qat.filter(id => id !== shown) })}
        >
          &lt;&lt; Remove
        </button>
        <button type="button" class="button" onClick={() => set({ qat: DEFAULT_SETTINGS.qat })}>
          Reset
        </button>
      </div>
      <ListBox
        label="Quick Access Toolbar"
        options={qat.map(id => commandRow(id, commandLabel(id)))}
        value={shown}
        onChange={select}
        height={464}
        testid="qat-chosen"
      />
    </div>
  );
}
