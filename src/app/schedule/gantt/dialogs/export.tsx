/*
 * Lets the user pick a file format and hands the choice to the `ganttExport` command; no file is
 * written here. The format starts as XML, and its key is the one argument that the command gets
 * when the dialog is confirmed.
 */
import { useState } from 'preact/hooks';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { FormRow, RadioGroup } from '../../../ui/form-controls.tsx';

function ExportProject() {
  const [format, setFormat] = useState('xml');
  return (
    <Dialog
      title="Export Project Data"
      width={380}
      okLabel="Export"
      onOk={() => void run('ganttExport', format)}
      testid="gantt-export"
    >
      <FormRow label="Save as">
        <RadioGroup
          value={format}
          options={[
            ['xml', 'Microsoft Project XML (.xml)'],
            ['xlsx', 'Excel Workbook (.xlsx)'],
            ['csv', 'CSV, comma delimited (.csv)'],
          ]}
          onChange={setFormat}
        />
      </FormRow>
    </Dialog>
  );
}

registerDialog('ganttExport', ExportProject);
