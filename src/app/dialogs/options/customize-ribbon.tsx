/*
 * Edits the user's ribbon as a list of tabs and groups beside a list of commands. Clicks go
 * through the pure functions of ribbon-edits, which give a new customization that `set` puts into
 * the dialog's copy of the settings, and the rows are worked out from it again on the next render.
 * The selection is kept apart as a path such as "home/ab12cd/save" and decides what Add, Remove,
 * Move and Rename act on. An edit that makes or takes away the selected thing must therefore hand
 * over the new path in the same step.
 */
import { useState } from 'preact/hooks';
import { type RibbonCustomization, soundCustomization } from '../../shell/ribbon/customization.ts';
import { TextField } from '../../ui/fields.tsx';
import { ListBox } from '../../ui/list-box.tsx';
import { commandLabel, commandRows } from './command-rows.tsx';
import { exportCustomization, importCustomization } from './customization-file.ts';
import type { OptionsPage } from './page.ts';
import {
  addCommand,
  addGroup,
  addTab,
  isOwnTab,
  moveTab,
  ownGroups,
  removeCommand,
  removeGroup,
  removeTab,
  renameGroup,
  renameTab,
  tabLabel,
  tabOrder,
} from './ribbon-edits.ts';

/** The tabs with the user's groups below them, and the commands of the selected group. */
export function CustomizeRibbon({ settings, set }: OptionsPage) {
  // Text in place of a record, for one, becomes an empty customization here, so the edits below
  // start from a usable one. It is called once per render, and all that follows must share this
  // one result.
  const ribbon = soundCustomization(settings.ribbon);
  const [filter, setFilter] = useState('');
  const [command, choose] = useState<string | null>(null);
  // A tab, or a tab, a group and a command of it with "/" between them.
  const [selected, select] = useState('home');
  const [isRenaming, setRenaming] = useState(false);
  // "home/ab12cd/save" gives the tab "home", the group "ab12cd" and the command "save"; "home"
  // alone leaves the last two undefined. The ids must hold no "/" of their own.
  const [tab = '', groupId, shownCommand] = selected.split('/');
  const groups = ownGroups(ribbon, tab);
  // Stays undefined while a tab itself is selected, which is how the code below tells a tab from a
  // group.
  const group = groups.find(({ id }) => id === groupId);
  /** Where commands go. */
  const into = group ?? groups.at(-1);
  // Moves and renames keep the ids, so the old path still fits and can be the default.
  const change = (next: RibbonCustomization, nowSelected = selected) => {
    set({ ribbon: next });
    select(nowSelected);
  };

  // Selecting the group that was filled also opens it, as commands are listed just for the
  // selected group. Nothing happens on a tab without groups of the user's, where `into` is
  // undefined.
  const add = (id: string | null) => into && id && change(addCommand(ribbon, into.id, id), `${tab}/${into.id}`);
  // Works from the innermost part outwards and then selects what held the removed part, since the
  // old path would match no row. The button is disabled for built-in tabs, which would otherwise
  // lose their groups, name and place in the last branch.
  const remove = () => {
    if (group && shownCommand) change(removeCommand(ribbon, group.id, shownCommand), `${tab}/${group.id}`);
    else if (group) change(removeGroup(ribbon, group.id), tab);
    else change(removeTab(ribbon, tab), 'home');
  };
  // A blank name ends the typing and changes nothing, and that is how Escape gives up.
  const rename = (name: string) => {
    setRenaming(false);
    const label = name.trim();
    if (label) change(group ? renameGroup(ribbon, group.id, label) : renameTab(ribbon, tab, label));
  };

  const { hiddenTabs, showDeveloper } = settings;
  // The Developer tab has a flag of its own and must be switched on; other tabs show unless they
  // are listed as hidden.
  const isShown = (id: string) => (id === 'developer' ? showDeveloper : !hiddenTabs.includes(id));
  const show = (id: string, on: boolean) => {
    if (id === 'developer') set({ showDeveloper: on });
    else set({ hiddenTabs: on ? hiddenTabs.filter(other => other !== id) : [...hiddenTabs, id] });
  };
  const field = (label: string) => <NameField label={label} onEnd={rename} />;

  // The rows form one flat list: a tab, its groups, and below the selected group its commands. The
  // first item of a row is the path that `selected` takes when the row is chosen.
  const rows = tabOrder(ribbon).flatMap(id => {
    const label = tabLabel(ribbon, id);
    const caption = isOwnTab(ribbon, id) ? `${label} (Custom)` : label;
    // Compares the whole path, so a tab's name doesn't turn into a field while a group on it is
    // being renamed.
    const isNamed = isRenaming && selected === id;
    const tabRow = (
      <span class="choice">
        <input
          type="checkbox"
          aria-label={`Show ${label}`}
          checked={isShown(id)}
          tabIndex={-1}
          // Drawn anew as the chosen row, the box would be checked again before it tells its change.
          onClick={event => event.stopPropagation()}
          onChange={event => show(id, event.currentTarget.checked)}
        />
        {isNamed ? field(label) : <b>{caption}</b>}
      </span>
    );
    const groups = ownGroups(ribbon, id).flatMap(own => {
      const path = `${id}/${own.id}`;
      const name = `${own.label} (Custom)`;
      const groupRow = <span class="group-row">{isRenaming && selected === path ? field(own.label) : name}</span>;
      // Compares the objects and not their ids. That works because both calls of ownGroups read
      // the same `ribbon` within a render and hand out its own group objects.
      const cmds = own === group ? own.cmds : [];
      return [
        [path, name, groupRow] as const,
        ...cmds.map(cmd => {
          const text = commandLabel(cmd);
          return [`${path}/${cmd}`, text, <span class="command-row">{text}</span>] as const;
        }),
      ];
    });
    return [[id, caption, tabRow] as const, ...groups];
  });

  // Moving is for tabs, so both buttons are off while a group or a command is selected. Checking a
  // row by way of the list counts just when its path is the selected tab itself.
  return (
    <>
      <div class="two-lists">
        <div>
          <TextField
            value={filter}
            onChange={setFilter}
            placeholder="Choose commands"
            width="100%"
            testid="ribbon-filter"
          />
          <ListBox
            label="Commands"
            options={commandRows(filter)}
            value={command}
            onChange={choose}
            onPick={add}
            height={380}
            testid="ribbon-commands"
          />
        </div>
        <div class="button-column">
          <button type="button" class="button" disabled={!command || !into} onClick={() => add(command)}>
            Add &gt;&gt;
          </button>
          <button type="button" class="button" disabled={!group && !isOwnTab(ribbon, tab)} onClick={remove}>
            &lt;&lt; Remove
          </button>
          <button type="button" class="button" disabled={!!group} onClick={() => change(moveTab(ribbon, tab, -1))}>
            Move Up
          </button>
          <button type="button" class="button" disabled={!!group} onClick={() => change(moveTab(ribbon, tab, 1))}>
            Move Down
          </button>
        </div>
        <ListBox
          label="Tabs and groups"
          options={rows}
          value={selected}
          onChange={select}
          onCheck={id => id === tab && show(tab, !isShown(tab))}
          height={414}
          testid="ribbon-tabs"
        />
      </div>
      <div class="ribbon-buttons">
        <button type="button" class="button" onClick={() => change(...addTab(ribbon))}>
          New Tab
        </button>
        <button
          type="button"
          class="button"
          onClick={() => {
            // The tab is known even when a group or command on it is selected. Selecting the new
            // group makes it the place where the next command goes.
            const [next, id] = addGroup(ribbon, tab);
            change(next, `${tab}/${id}`);
          }}
        >
          New Group
        </button>
        <button type="button" class="button" disabled={!!shownCommand} onClick={() => setRenaming(true)}>
          Rename...
        </button>
        <button
          type="button"
          class="button"
          onClick={() => {
            // The selected tab may be one of the user's and vanish with the reset, so the
            // selection returns to a built-in one.
            set({ ribbon: {}, hiddenTabs: [], showDeveloper: false });
            select('home');
          }}
        >
          Reset
        </button>
        <button type="button" class="button" onClick={() => exportCustomization(settings)}>
          Export...
        </button>
        <button
          type="button"
          class="button"
          onClick={async () => {
            // Without a result both the settings and the selection stay as they were.
            const found = await importCustomization();
            if (!found) return;
            set(found);
            select('home');
          }}
        >
          Import...
        </button>
      </div>
      <p class="muted">
        {into
          ? `${into.cmds.length} command${into.cmds.length === 1 ? '' : 's'} in "${into.label}".`
          : 'Commands go into groups of your own. New Group adds one to the selected tab.'}
      </p>
    </>
  );
}

/** A name that is being typed in its row; gets an empty one when the user gives up. */
function NameField({ label, onEnd }: { label: string; onEnd: (name: string) => void }) {
  // Enter and Escape merely take the focus away, so leaving the field by key or by mouse ends in
  // the same onBlur, which hands over the name.
  return (
    <input
      type="text"
      class="field"
      aria-label="Name"
      value={label}
      data-testid="ribbon-name"
      ref={input => {
        // The function is a new one on each render, so it is called again each time. Without this
        // check the text would be selected anew and the next letter would replace it.
        if (!input || document.activeElement === input) return;
        input.focus();
        input.select();
      }}
      onKeyDown={event => {
        // Keeps what is typed from the key handlers of the elements around the field.
        event.stopPropagation();
        // Enter may just confirm a composed character of an input method, not the name.
        if (event.isComposing) return;
        // Must come before the blur, whose handler reads the value: an empty one leaves the old
        // name in place.
        if (event.key === 'Escape') event.currentTarget.value = '';
        if (event.key === 'Enter' || event.key === 'Escape') event.currentTarget.blur();
      }}
      onBlur={event => onEnd(event.currentTarget.value)}
    />
  );
}
