/*
 * Edits how and where drawings are saved. Formats, folders, amounts and switches go into the
 * dialog's copy of the settings, while the AutoRecover folder is asked from the bridge and just
 * shown. Folders may be typed or browsed for; whether they exist is checked by keepOptions on OK,
 * not while typing.
 */
import { useEffect, useState } from 'preact/hooks';
import { bridge } from '../../lib/bridge.ts';
import { TextField } from '../../ui/fields.tsx';
import { FormRow, GroupBox } from '../../ui/form-controls.tsx';
import '../proofing/proofing.css';
import { Amount, Choice, Switch } from './controls.tsx';
import type { OptionsPage } from './page.ts';

interface FolderProps {
  label: string;
  hint: string;
  value: string;
  onChange: (folder: string) => void;
  testid: string;
}

/**
 * Keeps no state: a typed and a browsed folder both reach the page through onChange and come back
 * as `value`.
 */
function Folder({ label, hint, value, onChange, testid }: FolderProps) {
  const browse = async () => {
    // Without a bridge this gives undefined, and an empty answer is passed over too, so the field
    // keeps its folder.
    const folder = await bridge?.folderDialog();
    if (folder) onChange(folder);
  };
  return (
    <FormRow label={label}>
      <div class="field-and-button">
        <TextField value={value} onChange={onChange} placeholder={hint} width="100%" testid={testid} />
        <button type="button" class="button" onClick={browse}>
          Browse...
        </button>
      </div>
    </FormRow>
  );
}

export function Save(page: OptionsPage) {
  const { settings, set } = page;
  const [copies, setCopies] = useState('');
  // Asks once when the page appears. Until the answer comes, and after a failure, which is just
  // logged, the field is empty and Open is disabled. Without a bridge the whole chain is skipped,
  // `then` included.
  useEffect(() => {
    bridge?.recoverDir().then(setCopies, console.error);
  }, []);
  // An interval or a count outside its limits is not stored as typed: keepOptions brings 500
  // minutes down to 120 and 80 recent drawings to 50.
  return (
    <GroupBox title="Save documents">
      <Choice
        label="Save files in this format"
        value={settings.defaultFormat}
        options={[
          ['orvandel', 'Orvandel Drawing (*.orvandel)'],
          ['vsdx', 'Visio Drawing (*.vsdx)'],
        ]}
        onChange={defaultFormat => set({ defaultFormat })}
      />
      <Folder
        label="Default local file location"
        hint="Documents"
        value={settings.defaultFolder}
        onChange={defaultFolder => set({ defaultFolder })}
        testid="option-defaultFolder"
      />
      <Amount {...page} name="autoRecoverMins" label="Save AutoRecover information every" suffix="minutes" />
      <FormRow label="AutoRecover file location">
        <div class="field-and-button">
          <input type="text" class="field" readOnly value={copies} aria-label="AutoRecover file location" />
          <button type="button" class="button" disabled={!copies} onClick={() => bridge?.openPath(copies)}>
            Open
          </button>
        </div>
      </FormRow>
      <Amount {...page} name="recentCount" label="Recent drawings to show" />
      <Switch
        {...page}
        name="backupOnSave"
        label="Always keep a backup copy of the previous version (Backup of <name>)"
      />
      <Switch {...page} name="vsdxTheme" label="Save the drawing's theme in Visio files, so Visio can change it" />
      <Folder
        label="Personal templates folder"
        hint="Documents/Orvandel/Templates"
        value={settings.templatesFolder}
        onChange={templatesFolder => set({ templatesFolder })}
        testid="option-templatesFolder"
      />
    </GroupBox>
  );
}
