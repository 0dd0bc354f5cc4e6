/*
 * Lets the user pick a table file and draws a diagram from one of its sheets. The header row gives
 * the column names; each role gets a guessed column, and the user's own choices are laid over the
 * guesses. On OK the chosen columns go one of two ways: an organization chart gets column
 * positions, while both flowcharts get a link with column names, which `createDiagram` also keeps
 * on the page for a later refresh. A missing column or an empty table ends in a toast instead.
 */
import { useState } from 'preact/hooks';
import { store } from '../../core/store/store.ts';
import { fitPage } from '../../core/view/viewport.ts';
import { noteSource } from '../../data/recordsets/known-sources.ts';
import { type DataFile, pickDataFile } from '../../lib/tables/pick-data-file.ts';
import { run } from '../../ui/commands.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { FormRow, GroupBox, type Option, RadioGroup, Select } from '../../ui/form-controls.tsx';
import { orTell } from '../../ui/or-tell.ts';
import { ORG_ROLES, type OrgColumns } from '../org-chart/people/columns.ts';
import { makeOrgChart } from '../org-chart/people/make-chart.ts';
import { createDiagram } from './create-diagram.ts';
import { type ColumnMap, type DataVisualizerLink, headerOf, rowsOf } from './process-link.ts';

/**
 * 'flow' and 'cff' go into the link as they are; 'org' takes its own path and leaves no link.
 */
type Kind = 'flow' | 'cff' | 'org';

interface RoleField {
  role: string;
  label: string;
  /** Headers that are taken for it. */
  header: RegExp;
  /**
   * Creating stops without it, and "(none)" is no longer offered once a column is set.
   */
  isNeeded?: boolean;
}

/**
 * The order of the columns in the table matters: "Process Step ID" and "Next Step ID" both match
 * the `id` pattern, and the one further left is taken.
 */
const STEPS: readonly RoleField[] = [
  { role: 'id', label: 'Process Step ID', header: /step.?id|^id$|number/i, isNeeded: true },
  { role: 'desc', label: 'Process Step Description', header: /desc|^name$|^step$|text/i, isNeeded: true },
  { role: 'next', label: 'Next Step ID', header: /next/i },
  { role: 'label', label: 'Connector Label', header: /label|condition/i },
  { role: 'type', label: 'Shape Type', header: /type|shape/i },
  { role: 'lane', label: 'Function or Swimlane', header: /function|lane|swim|department|owner/i },
  { role: 'phase', label: 'Phase', header: /phase/i },
  { role: 'alt', label: 'Alt Text', header: /alt/i },
];

/** How people name their managers is found without asking. */
const PEOPLE: readonly RoleField[] = ORG_ROLES.filter(({ role }) => role !== 'id').map(field => ({
  ...field,
  isNeeded: field.role === 'name' || field.role === 'reportsTo',
}));

const NONE = '';

/**
 * Header names by role, with `NONE` for a role without a column.
 */
type Columns = Record<string, string>;

/**
 * Each role is matched on its own, so one header can be guessed for two roles.
 */
const guess = (fields: readonly RoleField[], header: readonly string[]): Columns =>
  Object.fromEntries(fields.map(({ role, header: words }) => [role, header.find(name => words.test(name)) ?? NONE]));

function CreateDialog() {
  const [kind, setKind] = useState<Kind>('flow');
  const [file, setFile] = useState<DataFile>();
  const [sheet, setSheet] = useState(0);
  // Only what the user picked; guesses stay out, so they follow the sheet and the kind.
  const [chosen, setChosen] = useState<Columns>({});
  const [dir, setDir] = useState<'tb' | 'lr'>('tb');
  const table = file?.tables[sheet];
  const header = table ? headerOf(table) : [];
  // A basic flowchart has no lane field, so its link never names a lane column, even if the table
  // has one.
  const fields = (kind === 'org' ? PEOPLE : STEPS).filter(({ role }) => role !== 'lane' || kind === 'cff');
  // A picked "(none)" is a key here too, and so wins over a guess.
  const columns = { ...guess(fields, header), ...chosen };

  const choose = async () => {
    const picked = await pickDataFile('Create from Data');
    if (!picked) return;
    setFile(picked);
    // The old index could lie beyond the sheets of the new file.
    setSheet(0);
    setChosen({});
  };

  const create = () => {
    // Without a table every guess is `NONE`, so a missing file gives the same message.
    const missing = fields.some(({ role, isNeeded }) => isNeeded && columns[role] === NONE);
    if (!table || missing) {
      const needed = kind === 'org' ? 'Name and Reports To' : 'Process Step ID and Description';
      store.showToast(`Choose the ${needed} columns.`, 'error');
      return false;
    }
    // Roles without a column get no key at all, as `createDiagram` compares `map.type` and
    // `map.lane` with undefined.
    const picked = Object.fromEntries(fields.flatMap(({ role }) => (columns[role] ? [[role, columns[role]]] : [])));
    let isMade: boolean;
    if (kind === 'org') {
      // With the header Name, Title, Reports To, the roles `name` and `reportsTo` become 0 and 2.
      const places = Object.entries(picked).map(([role, name]) => [role, header.indexOf(name!)]);
      const rows = [header, ...table.rows.slice(1)];
      isMade = makeOrgChart('Create Org Chart', rows, Object.fromEntries(places) as unknown as OrgColumns);
    } else {
      const link: DataVisualizerLink = { path: file!.path, sheet: table.name, map: picked as ColumnMap, kind, dir };
      // A row with just an ID or just a description still counts as a step; one with neither is
      // dropped.
      const rows = rowsOf(table).filter(row => row[link.map.id] || row[link.map.desc]);
      isMade =
        rows.length > 0 &&
        store.exec('Create from Data', (doc, page) => createDiagram(doc, page, rows, link), {
          arranges: true,
          select: [],
        });
      // Noted only once the diagram is drawn; `dvOpenSource` asks whether its path was chosen
      // before opening it directly.
      if (isMade) noteSource(file!.path);
    }
    if (!isMade) {
      store.showToast('The table has no rows to draw.', 'error');
      return false;
    }
    fitPage();
    return undefined;
  };

  return (
    <Dialog title="Create Diagram from Data" width={600} okLabel="Create" onOk={create}>
      <GroupBox title="Diagram">
        <RadioGroup
          value={kind}
          onChange={value => {
            setKind(value);
            // The kinds have different roles, and a leftover choice would override the new
            // guesses.
            setChosen({});
          }}
          options={[
            ['flow', 'Basic Flowchart'],
            ['cff', 'Cross-Functional Flowchart'],
            ['org', 'Organization Chart'],
          ]}
        />
      </GroupBox>
      <GroupBox title="Data">
        <FormRow label="File">
          <button type="button" class="button" data-testid="dv-choose" onClick={() => orTell(choose())}>
            Choose Excel or CSV file...
          </button>
          <span>{file?.name ?? 'No file chosen'}</span>
        </FormRow>
        <p class="pane-hint">
          {'No workbook yet? '}
          <button type="button" class="link" onClick={() => run('dvTemplate')}>
            Save the Excel template
          </button>
          {" with Visio's columns and fill it in."}
        </p>
        {file && file.tables.length > 1 && (
          <FormRow label="Worksheet">
            <Select
              value={sheet}
              onChange={value => {
                setSheet(value);
                // The choices name headers of the sheet just left.
                setChosen({});
              }}
              options={file.tables.map(({ name }, i): Option<number> => [i, name])}
            />
          </FormRow>
        )}
      </GroupBox>
      <GroupBox title={kind === 'org' ? 'Columns' : 'Map columns'}>
        {!table && kind !== 'org' && (
          <p class="pane-hint">
            Each row is a step. Next Step ID can list several steps separated by commas; Connector Label lists their
            labels in the same order.
          </p>
        )}
        {table &&
          fields.map(({ role, label, isNeeded }) => (
            <FormRow key={role} label={label}>
              <Select
                value={columns[role]}
                width="100%"
                onChange={value => setChosen({ ...chosen, [role]: value })}
                options={[
                  ...(isNeeded && columns[role] !== NONE ? [] : [[NONE, '(none)'] as const]),
                  ...header.map((name): Option<string> => [name, name]),
                ]}
              />
            </FormRow>
          ))}
        {table && kind === 'flow' && (
          <FormRow label="Direction">
            <Select
              value={dir}
              onChange={setDir}
              options={[
                ['tb', 'Top to bottom'],
                ['lr', 'Left to right'],
              ]}
            />
          </FormRow>
        )}
      </GroupBox>
    </Dialog>
  );
}

// Runs on import, under the name that the `createFromData` command opens.
registerDialog('dataVisualizer', CreateDialog);
