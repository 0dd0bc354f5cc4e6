/*
 * Lets the user edit how the tags of each kind of piping component are built, in a table with one
 * row per kind and an example tag at its end. The rows work on a draft in component state that
 * starts from the document's formats, and makeTag redraws the example from that draft. On OK the
 * draft passes through soundFormats and goes to the pidTagFormats command; until then the document
 * is only read.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import type { TagFormat } from '../../core/types/index.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { NumberField, TextField } from '../../ui/fields.tsx';
import { Checkbox } from '../../ui/form-controls.tsx';
import { usePastedCells } from '../../ui/pasted-cells.ts';
import '../dialogs.css';
import { soundFormats } from './commands.ts';
import { formatOf, KIND_LABELS, KINDS, MOST_DIGITS, makeTag, type PipingKind } from './tags.ts';

/**
 * Letters for the Example column alone. With the separator "-", two digits and a first number of
 * 7, the valve row reads V-07.
 */
const SAMPLES: Record<PipingKind, string> = { equipment: 'P', valve: 'V', instrument: 'FT', line: 'L' };

function FormatsDialog() {
  // The function form runs on the first render only, so a later change of the document doesn't
  // overwrite the draft.
  const [formats, setFormats] = useState(
    () => Object.fromEntries(KINDS.map(kind => [kind, formatOf(store.doc, kind)])) as Record<PipingKind, TagFormat>,
  );
  const [apply, setApply] = useState(true);
  const ok = () => {
    // A suffix such as 2b would run into the number: 7 becomes 72b and reads as 72. The separator
    // field drops digits as they are entered, so the message speaks of the suffix alone.
    if (!soundFormats(formats)) {
      store.showToast("A suffix can't begin with a digit.", 'error');
      return false;
    }
    run('pidTagFormats', { formats, apply });
    return true;
  };
  return (
    <Dialog title="Tag Formats" width={560} onOk={ok}>
      <div class="solution-table">
        <table onPaste={usePastedCells()}>
          <thead>
            <tr>
              {['', 'Separator', 'Digits', 'First number', 'Suffix', 'Example'].map(title => (
                <th key={title}>{title}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {KINDS.map(kind => {
              const format = formats[kind];
              // Both levels are spread, so the other kinds and the other fields of this kind carry
              // over from the formats of this render.
              const set = (more: Partial<TagFormat>) => setFormats({ ...formats, [kind]: { ...format, ...more } });
              return (
                <tr key={kind}>
                  <td>{KIND_LABELS[kind]}</td>
                  <td>
                    <TextField
                      value={format.sep}
                      onChange={sep => set({ sep: sep.replace(/\d/g, '').slice(0, 3) })}
                      width={60}
                      label={`${KIND_LABELS[kind]} separator`}
                    />
                  </td>
                  <td>
                    <NumberField
                      whole
                      value={format.digits}
                      min={0}
                      max={MOST_DIGITS}
                      onChange={digits => set({ digits })}
                      width={60}
                      label={`${KIND_LABELS[kind]} digits`}
                    />
                  </td>
                  <td>
                    <NumberField
                      whole
                      value={format.start}
                      min={0}
                      max={99999}
                      onChange={start => set({ start })}
                      label={`${KIND_LABELS[kind]} first number`}
                    />
                  </td>
                  <td>
                    <TextField
                      value={format.suffix}
                      onChange={suffix => set({ suffix: suffix.slice(0, 6) })}
                      width={70}
                      label={`${KIND_LABELS[kind]} suffix`}
                    />
                  </td>
                  <td>{makeTag(SAMPLES[kind], format.start, format)}</td>
                </tr>
              );
            })}
          </tbody>
        </table>
      </div>
      <Checkbox
        label="Change the tags already on the drawing (they keep their numbers)"
        checked={apply}
        onChange={setApply}
      />
    </Dialog>
  );
}

// Runs on import, and index.ts imports the module for this effect. The name is also that of the
// command run on OK.
registerDialog('pidTagFormats', FormatsDialog);
