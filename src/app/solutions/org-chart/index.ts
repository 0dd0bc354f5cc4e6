import './all-pages.ts';
import './best-fit.ts';
import './compare-dialog.tsx';
import './deleted-copies.ts';
import './drawn-reports.ts';
import './exchange.ts';
import './keep-fields.ts';
import './layout-commands.ts';
import './linked-people.ts';
import './options.tsx';
import './photos.ts';
import './pictures-for-everyone.ts';
import './placement.tsx';
import './position-commands.ts';
import './refresh-people.ts';
import './reports-to.ts';
import './starters.ts';
import './subordinates.ts';
import './succession.ts';
import './sync-copy.tsx';
import './wizard.tsx';
import { SEP } from '../../canvas/menus/separator.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { orgPositionTypeMenu } from '../../shell/ribbon/menus/org-chart.ts';
import { enabled } from '../../ui/commands.ts';
import { isOrgShape } from './positions.ts';

shapeMenuHooks.add(shape => {
  if (!isOrgShape(shape)) return undefined;
  const isCollapsed = Boolean(shape.sol.collapsed);
  return [
    { label: 'Change Position Type', sub: orgPositionTypeMenu },
    { cmd: 'orgInsertPicture', label: 'Insert Picture...' },
    SEP,
    { cmd: 'orgSelectTeam', label: 'Select Team' },
    {
      cmd: 'orgSubordinates',
      label: isCollapsed ? 'Show Subordinates' : 'Hide Subordinates',
      arg: isCollapsed ? 'show' : 'hide',
    },
    { cmd: 'orgRelayout', label: 'Re-Layout' },
    SEP,
    ...(enabled('orgSyncCopy') ? [{ cmd: 'orgSyncCopy', label: 'Create Synchronized Copy...' }] : []),
    ...(shape.sol.syncId ? [{ cmd: 'orgExpand', label: 'Expand Subordinates' }] : []),
    { cmd: 'orgOptions', label: 'Options...' },
  ];
});
