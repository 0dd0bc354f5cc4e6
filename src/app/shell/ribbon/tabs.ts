import type { RibbonTab } from './ribbon-tab.ts';
import { brainstorming } from './tabs/brainstorming.ts';
import { containerFormat } from './tabs/container-format.ts';
import { data } from './tabs/data.ts';
import { design } from './tabs/design.tsx';
import { developer } from './tabs/developer.tsx';
import { draw } from './tabs/draw.tsx';
import { help } from './tabs/help.ts';
import { home } from './tabs/home.tsx';
import { insert } from './tabs/insert.ts';
import { orgChart } from './tabs/org-chart.ts';
import { database, dataTools, processEngineering, website } from './tabs/other-solutions.ts';
import { pictureFormat } from './tabs/picture-format.tsx';
import { pivot } from './tabs/pivot.ts';
import { map, plan } from './tabs/plans-and-maps.ts';
import { process } from './tabs/process.ts';
import { review } from './tabs/review.ts';
import { calendar, gantt, timeline } from './tabs/schedules.ts';
import { shapeFormat } from './tabs/shape-format.tsx';
import { swimlanes } from './tabs/swimlanes.ts';
import { view } from './tabs/view.ts';

/**
 * The tabs of the ribbon. A feature with a tab of its own adds it to this list while its module loads. The records are
 * never changed: what the user customised gives new ones.
 */
export const TABS: RibbonTab[] = [
  home,
  insert,
  draw,
  design,
  data,
  process,
  review,
  view,
  developer,
  help,
  dataTools,
  shapeFormat,
  pictureFormat,
  containerFormat,
  orgChart,
  plan,
  map,
  website,
  swimlanes,
  timeline,
  gantt,
  processEngineering,
  calendar,
  brainstorming,
  pivot,
  database,
];
