import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { MenuItem } from '../../core/types/index.ts';
import { C } from '../../ui/commands.ts';
import { hasIcon } from '../../ui/icon.tsx';
import { flagValue } from '../../ui/menu-state.ts';
import { choicesOf } from './choices.ts';
import type { RibbonItem } from './ribbon-tab.ts';
import { TABS } from './tabs.ts';

/** Commands that the ribbon already names and whose features are still to come. */
const COMING = new Set(
  `textDialog paragraphDialog insertIcons insertCad
  createFromData pivotInsert quickImport customImport pasteData refreshAll configureRefresh refreshConflictsDlg
  quickDataGraphic applyDataGraphic configureDataGraphic manageDataGraphics dgPosition insertLegend
  linkData defineShapeData shapeReports exportShapeData dvRefresh dvUpdateSource dvOpenSource dvUnlink
  subCreateNew subLink subFromSelection checkDiagram toggleRuleSet validationRules importRules clearIgnored
  ignoreIssue exportProcessWord exportProcessCsv exportBpmnXml importBpmnXml insertCalendar insertTimeline
  orgImport orgLayout orgBestFit orgRelayout orgSpacing orgMoveLeft orgMoveRight orgSelectTeam orgSubordinates
  orgDivider orgSetType orgStyle orgOptions orgInsertPicture orgTogglePictures orgExport orgCompare
  orgPicturesFromFiles orgSyncCopy orgExpand
  convertToWalls wallDisplay wallThickness openingInOut openingLeftRight planDisplayOptions assignCategory
  dimPrecision dimFlip dimResetText convertToRoads roadWidth roadType roadCurve
  siteMapGenerate siteMapRefresh siteMapErrors
  cffAddLane cffAddPhase cffOrientation cffTitleBar cffRotateLabels cffShowSeparators cffDirection cffMargins laneStyle
  timelineConfigure timelineType timelineAddMilestone timelineAddInterval timelineAddToday timelineAddElapsed
  timelineShowDate timelineExpand timelineSync timelineImport timelineExport
  ganttOptions ganttWorkingTime ganttNewTask ganttDeleteTask ganttIndent ganttOutdent ganttLink ganttUnlink
  ganttInsertColumn ganttHideColumn ganttGoToStart ganttGoToFinish ganttPrevious ganttNext ganttScrollToTask
  ganttImport ganttExport pidRenumber pidTagFormats pidComponentList
  calConfigure calAddAppointment calAddEvent calMoonPhases calWeekends calImportIcs calExportIcs
  bsMainTopic bsSubtopic bsPeer bsMultipleSubtopics bsTopicShape bsMoveToNewPage bsSymbol bsLegend bsLayout
  bsDiagramStyle bsImportOutline bsExport bsExportWord bsExportExcel
  pivotAddCategory pivotRemoveCategory pivotAddTotal pivotDirection pivotRelayout pivotCollapse pivotExpandAll pivotPromote
  pivotMerge pivotUnmerge pivotSort pivotRefresh pivotApplyShape pivotLegend dbImportSql dbExportSql`.split(/\s+/),
);

interface Named {
  t?: string;
  cmd?: string;
  icon?: string;
  kt?: string;
}

const inMenu = (items: readonly MenuItem[]): Named[] =>
  items.flatMap(item => [item, ...(item.sub ? inMenu(flagValue(item.sub)) : [])]);

const controls = (items: readonly RibbonItem[]): RibbonItem[] =>
  items.flatMap(item => ('items' in item ? controls(item.items) : item));

const allNamed = () =>
  TABS.flatMap(({ groups }) => groups).flatMap(({ launcher, icon, items }): Named[] => [
    { cmd: launcher, icon },
    ...controls(items),
    ...controls(items).flatMap(item => ('menu' in item ? inMenu(item.menu()) : [])),
  ]);

/** Loads what the editor loads, so that every feature registers its commands. */
async function loadFeatures(): Promise<void> {
  const app = `${import.meta.dirname}/../..`;
  const main = readFileSync(`${app}/main.ts`, 'utf8');
  for (const [, path] of main.matchAll(/^import '\.(.*\.tsx?)';/gm)) await import(/* @vite-ignore */ `${app}${path}`);
}

test('the ribbon names no command that nobody knows', async () => {
  await loadFeatures();
  const missing = [...new Set(allNamed().map(({ cmd }) => cmd))].filter(cmd => cmd && !Object.hasOwn(C, cmd));
  if (missing.length) console.info(`Commands still to come: ${missing.join(' ')}`);
  expect(missing.filter(cmd => !COMING.has(cmd!))).toEqual([]);
}, 60_000);

test('a command that needs a choice finds it on the ribbon', async () => {
  await loadFeatures();
  const needing = Object.keys(C).filter(id => C[id]!.needs === 'choice');
  expect(needing).toContain('fillColor');
  expect(needing.filter(id => !choicesOf(id))).toEqual([]);
  expect(choicesOf('routeDir')).toMatchObject({ menu: [{ label: 'Top to Bottom' }, {}, {}, {}] });
}, 60_000);

test('every icon is drawn', () => {
  expect(allNamed().flatMap(({ icon }) => (icon && !hasIcon(icon) ? icon : []))).toEqual([]);
});

test('key tips tell all tabs apart, and all controls of a tab', () => {
  const repeated = (tips: readonly (string | undefined)[]) => tips.filter((kt, i) => kt && tips.indexOf(kt) !== i);
  expect(repeated(['F', ...TABS.map(({ kt }) => kt)])).toEqual([]);
  for (const { id, groups } of TABS) {
    const tips = groups.flatMap(({ items }) => controls(items)).map(item => ('kt' in item ? item.kt : undefined));
    expect(repeated(tips), id).toEqual([]);
  }
});
