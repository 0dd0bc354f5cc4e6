/*
 * Shows the form for a site map and hands the answers to the siteMapRun command. One options
 * object holds the state of all fields, and a field that changes merges its own part into it. The
 * dialog is registered when the module is loaded, so the module has to be imported, if only for
 * that effect, before the dialog can be opened by name.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox, FormRow, GroupBox, Select } from '../../ui/form-controls.tsx';
import { LAYOUTS, type SiteMapOptions, siteMapOptions } from './options.ts';

/** Asks for a web site and how much of it to show; `page` is the page whose map is made again. */
function SiteMapDialog({ options: given, page }: { options?: unknown; page?: string }) {
  // The function runs for the first render only. It brings options of unknown shape within their
  // bounds and fills in defaults, so the fields below start with usable values.
  const [options, setOptions] = useState(() => siteMapOptions(given));
  // Builds on the options of the current render, so changes that belong together should go into
  // one call.
  const set = (change: Partial<SiteMapOptions>) => setOptions({ ...options, ...change });
  const ok = () => {
    // The page key is left out altogether when no page was given, rather than passed as undefined.
    if (options.url.trim()) return void run('siteMapRun', { ...options, ...(page && { page }) });
    store.showToast('Type the address of the web site.');
    return false;
  };
  return (
    <Dialog title="Generate Site Map" okLabel="Generate" onOk={ok}>
      <FormRow label="Address:">
        <TextField
          value={options.url}
          onChange={url => set({ url })}
          placeholder="https://www.example.com"
          width="100%"
          autofocus
        />
      </FormRow>
      <GroupBox title="Search">
        <FormRow label="Levels deep:">
          <NumberField whole value={options.levels} onChange={levels => set({ levels })} min={1} max={10} />
        </FormRow>
        <FormRow label="Most links:">
          <NumberField
            whole
            value={options.maxLinks}
            onChange={maxLinks => set({ maxLinks })}
            min={10}
            max={5000}
            step={10}
          />
        </FormRow>
        <Checkbox
          label="Show files (pictures, scripts, style sheets, documents)"
          checked={options.files}
          onChange={files => set({ files })}
        />
        <Checkbox
          label="Show links to other sites and email addresses"
          checked={options.external}
          onChange={external => set({ external })}
        />
      </GroupBox>
      <FormRow label="Layout:">
        <Select value={options.layout} options={LAYOUTS} onChange={layout => set({ layout })} width="100%" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('siteMap', SiteMapDialog);
