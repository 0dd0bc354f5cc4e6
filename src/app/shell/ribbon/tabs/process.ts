/*
 * Lays out the Process tab, which covers subprocesses, diagram checks and process import and
 * export. It has neither a contextual title nor a visibility test, so unlike the solution tabs it
 * states no condition for being shown. Its items only name commands and key letters; the
 * validation menu is the one part built elsewhere.
 */
import { checkBox, largeButton, smallButton, splitButton, stackColumn } from '../controls.ts';
import { validationMenu } from '../menus/validation.ts';
import type { RibbonTab } from '../ribbon-tab.ts';

/**
 * Any module that imports this constant under its own name hides the Node global called process
 * there. The Issues Window check box uses the same 'pane.issues' id as the Task Panes menu of the
 * View tab, so both address one pane.
 */
export const process: RibbonTab = {
  id: 'process',
  label: 'Process',
  kt: 'P',
  groups: [
    {
      id: 'subprocess',
      label: 'Subprocess',
      items: [
        largeButton('subCreateNew', 'N', { label: 'Create New', icon: 'subprocess' }),
        largeButton('subLink', 'L', { label: 'Link to Existing', icon: 'link' }),
        largeButton('subFromSelection', 'S', { label: 'Create from Selection', icon: 'scan' }),
      ],
    },
    {
      id: 'validation',
      label: 'Diagram Validation',
      items: [
        splitButton('checkDiagram', 'C', validationMenu, { label: 'Check Diagram', icon: 'checkCheck', size: 'large' }),
        stackColumn(
          smallButton('ignoreIssue', 'I', { label: 'Ignore This Issue' }),
          checkBox('pane.issues', 'W', 'Issues Window'),
        ),
      ],
    },
    {
      id: 'export',
      label: 'Process Export',
      items: [
        stackColumn(
          smallButton('exportProcessWord', 'D', { label: 'Export to Word', icon: 'word' }),
          smallButton('exportProcessCsv', 'E', { label: 'Export Steps (CSV)', icon: 'spreadsheet' }),
          smallButton('exportBpmnXml', 'X', { label: 'Export BPMN XML' }),
        ),
        stackColumn(smallButton('importBpmnXml', 'M', { label: 'Import BPMN XML' })),
      ],
    },
  ],
};
