/*
 * Collects the pages, the shapes and the file format for an export of shape data, and on OK passes
 * them to a command that does the work.
 */
import { useState } from 'preact/hooks';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { Checkbox, GroupBox, RadioGroup } from '../../ui/form-controls.tsx';

/** Asks which shapes to save as a table, and as what. */
function ExportShapeData() {
  // These values go to the command as they are, so both sides must know the same words.
  const [scope, setScope] = useState<'page' | 'doc'>('page');
  // While off, shapes without shape data are to stay out of the table.
  const [all, setAll] = useState(false);
  const [fmt, setFmt] = useState<'xlsx' | 'csv'>('xlsx');
  return (
    <Dialog
      title="Export Shape Data"
      width={400}
      okLabel="Export"
      onOk={() => void run('exportShapeData', { scope, fmt, all })}
    >
      <GroupBox title="Shapes">
        <RadioGroup
          value={scope}
          options={[
            ['page', 'Current page'],
            ['doc', 'All pages'],
          ]}
          onChange={setScope}
        />
        <Checkbox label="Include shapes that have no shape data" checked={all} onChange={setAll} />
      </GroupBox>
      <GroupBox title="Save as">
        <RadioGroup
          value={fmt}
          options={[
            ['xlsx', 'Excel Workbook (.xlsx)'],
            ['csv', 'CSV, comma delimited (.csv)'],
          ]}
          onChange={setFmt}
        />
      </GroupBox>
    </Dialog>
  );
}

// The command run on OK has the same name, but run looks it up, not the dialog registry.
registerDialog('exportShapeData', ExportShapeData);
