/*
 * Gathers functions and modules from all over the editor in one object and, when `offerAutomation`
 * is called, hangs it on the global object with two more functions. Scripts then reach them by
 * name and work on the same `store` as the window, so what they change is changed there, too. The
 * object itself is made as soon as the module loads; what must be current is therefore fetched at
 * the time of use, as the stencils and help topics are. The `view` group is a copy of the exports
 * of three modules, in which a later module wins where names are the same.
 */
import { snap } from '../canvas/snap/snap.ts';
import { dropMaster } from '../canvas/tools/drop-master.ts';
import { allStencils } from '../core/catalogue/catalogue.ts';
import { apply } from '../core/geometry/matrix.ts';
import { worldMatrix } from '../core/model/frame.ts';
import { endSnapHooks } from '../core/registries/hooks.ts';
import { slots } from '../core/slots.ts';
import { store } from '../core/store/store.ts';
import { connPoints } from '../core/style/geometry.ts';
import { autoSizePage } from '../core/view/auto-size-page.ts';
import * as textZoom from '../core/view/text-zoom.ts';
import * as units from '../core/view/units.ts';
import * as viewport from '../core/view/viewport.ts';
import { bpmnToDoc } from '../exchange/bpmn/bpmn-to-doc.ts';
import { bpmnXml } from '../exchange/bpmn/bpmn-xml.ts';
import { cadAsDrawing, placeCad } from '../exchange/dxf/cad-picture.ts';
import { dxfText } from '../exchange/dxf/dxf-text.ts';
import { pageDxf } from '../exchange/dxf/page-dxf.ts';
import { parseDxf } from '../exchange/dxf/parse-dxf.ts';
import { pageEmf } from '../exchange/emf/page-emf.ts';
import { exportAs } from '../exchange/export/export-as.ts';
import { makePptx } from '../exchange/export/pptx.ts';
import { exportPdf } from '../exchange/pdf/export-pdf.ts';
import { exportPicture } from '../exchange/pictures/export-picture.ts';
import { cleanSvg } from '../exchange/svg/clean-svg.ts';
import { svgToShapes } from '../exchange/svg/svg-to-shapes.ts';
import { webPage } from '../exchange/web/web-page.ts';
import { openPath } from '../files/commands/open.ts';
import { loadOrvandel, saveOrvandel } from '../files/package/native-package.ts';
import { vsdxPartsFromModel } from '../files/visio/binary/package-parts.ts';
import { exportVsdx } from '../files/visio/export-vsdx.ts';
import { exportVssx } from '../files/visio/export-vssx.ts';
import { importVisio } from '../files/visio/import-visio.ts';
import { metafileToSvg } from '../lib/metafile/metafile.ts';
import { readTableFile } from '../lib/tables/read-table-file.ts';
import { writeXlsx } from '../lib/tables/write-xlsx.ts';
import { writeZip } from '../lib/zip.ts';
import { stencilMasters } from '../library/open-stencils.ts';
import { TEMPLATES, templateById } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { userStencils } from '../library/user-stencils/user-stencil.ts';
import { GROUP_HELP } from '../panes/help/group-help.ts';
import { computeJumps } from '../render/jumps.ts';
import { pageSvg } from '../render/page-svg.tsx';
import { pagePng } from '../render/picture-file.ts';
import * as calendar from '../schedule/calendar/calendar.ts';
import * as gantt from '../schedule/gantt/gantt.ts';
import { cycleRegion } from '../shell/keys/regions.ts';
import { quickShapesMenu } from '../shell/ribbon/menus/masters.tsx';
import { TABS } from '../shell/ribbon/tabs.ts';
import { convertCad } from '../solutions/cad/convert-cad.ts';
import { pageSql } from '../solutions/database/page-sql.ts';
import { parseSql } from '../solutions/database/parse-sql.ts';
import * as pid from '../solutions/piping/piping.ts';
import * as visualizer from '../solutions/visualizer/visualizer.ts';
import * as spelling from '../speller/spelling.ts';
import { C, run } from '../ui/commands.ts';
import { hasIcon } from '../ui/icon.tsx';

/** The editor's own functions by name, for scripted tests. */
const AUTOMATION = {
  store,
  run,
  C,
  computeJumps,
  // Looks through the user's stencils anew at each call, so one added later is found. Gives
  // undefined when either the stencil or the master in it is unknown; the ids must match exactly.
  stencilMaster: (stencil: string, master: string) =>
    userStencils()
      .find(({ id }) => id === stencil)
      ?.masters.find(({ id }) => id === master),
  metafileToSvg,
  exportVssx,
  geo: { worldMatrix, apply, connPoints },
  // Two steps in one: the model becomes the parts of a package, and these are zipped. The type of
  // the model is taken from the function that reads it, so the two cannot drift apart.
  vsdModelToVsdx: (model: Parameters<typeof vsdxPartsFromModel>[0]) => writeZip(vsdxPartsFromModel(model)),
  makeFromTemplate,
  templateById,
  TEMPLATES,
  // A getter, since a plain property would hold on to the list as it was when this module loaded.
  // Each access asks the catalogue again, so a script should not expect the list it read before to
  // grow.
  get STENCILS() {
    return allStencils();
  },
  openPath,
  hasIcon,
  exportAs,
  dropMaster,
  saveOrvandel,
  loadOrvandel,
  exportVsdx,
  importVisio,
  pageEmf,
  exportPdf,
  exportPicture,
  pageSvg,
  svgToShapes,
  cleanSvg,
  makePptx,
  pagePng,
  webPage,
  parseDxf,
  dxfText,
  pageDxf,
  cadAsDrawing,
  convertCad,
  placeCad,
  bpmnToDoc,
  bpmnXml,
  readTableFile,
  writeXlsx,
  visualizer,
  pageSql,
  parseSql,
  pid,
  gantt,
  calendar,
  spelling,
  view: { ...units, ...viewport, ...textZoom },
  snap,
  autoSizePage,
  endSnapHooks,
  help: { allHelpTopics: () => slots.helpTopics?.() ?? [], GROUP_HELP, TABS },
  cycleRegion,
};

/**
 * These are types alone and put nothing in place: before `offerAutomation` has run, the names are
 * undefined although the compiler takes them as given. `var` is needed here, as `let` and `const`
 * do not become properties of `globalThis`. With `typeof`, a new entry of the object is known to
 * scripts without a change here.
 */
declare global {
  /** Only there in automation mode, once the window has started. */
  var __qv: typeof AUTOMATION;
  /** Makes the entries of the menu that gives shapes another master. */
  var __changeShapeMenu: typeof quickShapesMenu;
  /** The masters that the Shapes window lists for a stencil. */
  var __stencilMasters: typeof stencilMasters;
}

/**
 * Has to be called before a script uses one of the three names. Calling it again assigns the same
 * values and so changes nothing, unless a script has replaced one of them meanwhile: that one is
 * then overwritten.
 */
export function offerAutomation(): void {
  globalThis.__qv = AUTOMATION;
  globalThis.__changeShapeMenu = quickShapesMenu;
  globalThis.__stencilMasters = stencilMasters;
}
