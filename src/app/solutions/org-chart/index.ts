/*
 * Loads the org chart modules for what they do on import, since no names are taken from them, and
 * then registers a hook that gives org shapes their own menu entries. An import dropped here is no
 * longer loaded from this place, even though nothing in the code below would fail to compile.
 */
import './pages/all-pages.ts';
import './arranging/best-fit.ts';
import './people/compare-dialog.tsx';
import './pages/deleted-copies.ts';
import './drawn-reports.ts';
import './arranging/duplicates.ts';
import './people/dropped-rows.ts';
import './people/exchange.ts';
import './people/keep-fields.ts';
import './arranging/layout-commands.ts';
import './arranging/new-frames.ts';
import './people/linked-people.ts';
import './people/newcomers.ts';
import './options.tsx';
import './pictures/photos.ts';
import './pictures/pictures-for-everyone.ts';
import './arranging/placement.tsx';
import './arranging/resized-charts.ts';
import './position-commands.ts';
import './people/refresh-people.ts';
import './people/reports-to.ts';
import './starters.ts';
import './arranging/subordinates.ts';
import './succession.ts';
import './pages/sync-copy.tsx';
import './people/wizard.tsx';
import './people/written-elsewhere.ts';
import { SEP } from '../../canvas/menus/separator.ts';
import { shapeMenuHooks } from '../../core/registries/hooks.ts';
import { orgPositionTypeMenu } from '../../shell/ribbon/menus/org-chart.ts';
import { enabled } from '../../ui/commands.ts';
import { isOrgShape } from './positions.ts';

shapeMenuHooks.add(shape => {
  if (!isOrgShape(shape)) return undefined;
  // Label and argument both follow from this one flag, so they can't disagree: a collapsed shape
  // offers 'Show Subordinates' with 'show', and one without the flag offers 'Hide Subordinates'
  // with 'hide'.
  const isCollapsed = Boolean(shape.sol.collapsed);
  // The list is built anew at each call, so the two conditional entries follow the current state:
  // one needs its command enabled, the other a syncId on the shape. An empty spread leaves no gap.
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
