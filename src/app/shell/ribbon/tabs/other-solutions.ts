/*
 * Defines four contextual tabs for smaller solutions, each a constant that pairs its groups of
 * command buttons with its own visibility test. The tests read the shared store but look at
 * different things: a property of the page, the document's template, or its list of solutions. The
 * last three also fall back on a mark found through pageHolds, so a page with fitting content can
 * show the tab whatever the document was started from.
 */
import { store } from '../../../core/store/store.ts';
import { largeButton, smallButton, stackColumn } from '../controls.ts';
import type { RibbonTab } from '../ribbon-tab.ts';
import { pageHolds } from '../solution-marks.ts';

/**
 * This is the one tab here whose buttons carry key letters; the others pass undefined in that
 * place.
 */
export const dataTools: RibbonTab = {
  id: 'dataTools',
  label: 'Data Tools',
  kt: 'JA',
  contextual: 'Data Visualizer',
  ctxColor: '#2f7d5b',
  // Depends on the page alone, so two pages of one document can differ. Boolean turns the dv
  // value, or its absence, into the true or false the test returns.
  visible: () => Boolean(store.docPage.dv),
  groups: [
    {
      id: 'dvData',
      label: 'Data',
      items: [
        largeButton('dvRefresh', 'R', { label: 'Refresh Diagram', icon: 'refresh' }),
        largeButton('dvUpdateSource', 'U', { label: 'Update Source Data', icon: 'upload' }),
        largeButton('dvOpenSource', 'O', { label: 'Open Source Data', icon: 'fileInput' }),
        smallButton('dvUnlink', 'L', { icon: 'unlink' }),
      ],
    },
  ],
};

export const website: RibbonTab = {
  id: 'website',
  label: 'Web Site',
  kt: 'JW',
  contextual: 'Web Site Map',
  ctxColor: '#0b5394',
  // A document without a template simply fails the comparison, and the page check then decides.
  visible: () => store.doc.template === 'webSiteMap' || pageHolds('siteMap'),
  groups: [
    {
      id: 'sitemap',
      label: 'Site Map',
      items: [
        largeButton('siteMapGenerate', undefined, { label: 'Generate Site Map', icon: 'globe' }),
        stackColumn(
          smallButton('siteMapRefresh', undefined, { label: 'Refresh Map', icon: 'refresh' }),
          smallButton('siteMapErrors', undefined, { label: 'Links with Errors', icon: 'unlink' }),
        ),
      ],
    },
  ],
};

export const processEngineering: RibbonTab = {
  id: 'pid',
  label: 'Process Engineering',
  kt: 'JE',
  contextual: 'Process Engineering',
  ctxColor: '#0e7c86',
  // The solution is listed as 'pid' while the page mark is 'pidKind'; the two strings are not
  // interchangeable.
  visible: () => store.doc.solutions.includes('pid') || pageHolds('pidKind'),
  groups: [
    {
      id: 'components',
      label: 'Components',
      items: [
        largeButton('pidRenumber', undefined, { label: 'Renumber', icon: 'hash' }),
        largeButton('pidTagFormats', undefined, { label: 'Tag Formats', icon: 'tag' }),
        largeButton('pidComponentList', undefined, { label: 'Component List', icon: 'spreadsheet' }),
      ],
    },
    {
      id: 'reports',
      label: 'Reports',
      items: [largeButton('shapeReports', undefined, { label: 'Shape Reports', icon: 'report' })],
    },
  ],
};

export const database: RibbonTab = {
  id: 'database',
  label: 'Database',
  kt: 'JQ',
  contextual: 'Database',
  ctxColor: '#806000',
  // Three templates share this tab. The ?? gives includes a string to look for when the document
  // has no template.
  visible: () => ['erd', 'chenDb', 'idef1xDb'].includes(store.doc.template ?? '') || pageHolds('table'),
  groups: [
    {
      id: 'model',
      label: 'Model',
      items: [
        largeButton('dbImportSql', undefined, { label: 'Import SQL', icon: 'database' }),
        largeButton('dbExportSql', undefined, { label: 'Export SQL', icon: 'sql' }),
      ],
    },
  ],
};
