/*
 * Turns BPMN XML into a drawing in one pass over its planes. The text is parsed and its elements
 * are indexed by id, then each plane with shapes becomes a page of a document made from the bpmn
 * template. One Source object goes through all the drawing steps and gathers what was left out and
 * what was kept. The warnings and the stored list of losses are therefore worked out after the
 * last plane.
 */
import { pointsBounds } from '../../core/geometry/rect.ts';
import { addPage, freePageName } from '../../core/pages/page-list.ts';
import type { Doc, Page } from '../../core/types/index.ts';
import { update } from '../../core/update.ts';
import { rounded } from '../../lib/round.ts';
import { parseXml } from '../../lib/xml.ts';
import { templateById } from '../../library/templates/catalogue.ts';
import { makeFromTemplate } from '../../library/templates/new-drawing.ts';
import { clearNames } from './clear-names.ts';
import { drawEdge } from './draw-edge.ts';
import { BPMN_PPI, bpmnChildren, bpmnDescendants } from './elements.ts';
import { keepParts } from './kept-parts.ts';
import { lostDetails, unseenDetails } from './lost-details.ts';
import { placeElements } from './place-elements.ts';
import { fitHeading, joinContainers } from './pools.ts';
import { boundsOf, type Source, type ToPage, waypointsOf } from './shown.ts';

const NOT_BPMN = 'This file is not BPMN 2.0 XML that Orvandel can read.';
const NO_LAYOUT =
  "This BPMN file has no diagram layout (BPMN DI), so Orvandel can't place its shapes. Lay it out in a BPMN modeler first.";

/** Inches around a diagram. */
const MARGIN = 0.5;

/** Makes a drawing of a BPMN file as its diagrams lay it out, one page for each. Throws with a message for the user. */
export function bpmnToDoc(text: string, fileName: string): { doc: Doc; warnings: string[] } {
  const root = readDefinitions(text);
  // A plane without any BPMNShape makes no page, even if it has edges; when none remains, the file
  // counts as having no layout.
  const planes = bpmnDescendants(root, 'BPMNPlane').filter(plane => bpmnChildren(plane, 'BPMNShape').length > 0);
  if (planes.length === 0) throw new Error(NO_LAYOUT);
  const byId = new Map<string, Element>();
  const elements = [root, ...root.getElementsByTagName('*')];
  for (const element of elements) {
    const id = element.getAttribute('id');
    // When an id occurs twice, the first element in document order keeps it.
    if (id && !byId.has(id)) byId.set(id, element);
  }
  const source: Source = { byId, leftOut: new Map(), kept: new Set() };
  const doc = update(makeFromTemplate(templateById('bpmn'), 'us'), draft => {
    draft.props.title = fileName.replace(/\.(?:bpmn|xml)$/i, '');
    for (const [i, plane] of planes.entries()) {
      // The template brings the first page along; later planes add theirs behind the last one, so
      // pages follow the order of the planes.
      const page = i === 0 ? draft.pages[0]! : addPage(draft, draft.pages.at(-1)!.id);
      const name = nameOfPlane(plane, byId);
      if (name) {
        // Its first name is in nobody's way.
        page.name = '';
        // The callback offers the bare name for number 1 and a numbered one after that, so two
        // diagrams called Orders become "Orders" and "Orders 2".
        page.name = freePageName(draft, 1, number => (number === 1 ? name : `${name} ${number}`));
      }
      drawPlane(draft, page, plane, source);
      const shown = byId.get(plane.getAttribute('bpmnElement') ?? '');
      if (shown?.localName === 'process') keepParts(page, shown, source);
    }
    const lost = lossesOf(source, elements);
    // The losses stay with the first page, next to whatever its user data already holds.
    if (lost) draft.pages[0]!.user = { ...draft.pages[0]!.user, bpmnLost: lost };
  });
  return { doc, warnings: warningsOf(source, elements) };
}

function readDefinitions(text: string): Element {
  let root: Element | undefined;
  try {
    root = parseXml(text).documentElement;
  } catch {
    // Not even XML.
  }
  // Broken XML leaves root undefined and ends in the same message as a wrong root. Comparing
  // localName lets a file use any prefix for its elements.
  if (root?.localName !== 'definitions') throw new Error(NOT_BPMN);
  return root;
}

/** Programs name diagrams by ids that they make up. */
const MADE_UP = /[0-9a-f]{8}-[0-9a-f]{4}-/i;

/** What people call a diagram: by its own name, that of what it shows, or that of its only pool. */
function nameOfPlane(plane: Element, byId: Source['byId']): string | undefined {
  const shown = byId.get(plane.getAttribute('bpmnElement') ?? '');
  const pools = shown ? bpmnChildren(shown, 'participant') : [];
  // The first usable name wins. Ids are passed over, whether they look generated or occur in this
  // file, and a pool lends its name only when it is alone.
  return [plane.parentElement, shown, pools.length === 1 ? pools[0] : undefined]
    .map(element => element?.getAttribute('name')?.trim())
    .find(name => name && !MADE_UP.test(name) && !byId.has(name));
}

/** What of a file the drawing lacks, in one text: the user sees only the first. */
function warningsOf(source: Source, elements: readonly Element[]): string[] {
  const { leftOut, kept } = source;
  const list = listOf(leftOut);
  const missing = list && `Left out ${list}: Orvandel has no BPMN shape for ${leftOut.size === 1 ? 'it' : 'them'}.`;
  const lost = lostDetails(elements.filter(element => !kept.has(element)));
  const unseen = unseenDetails([...kept]);
  const warning = [
    missing,
    lost && `Not in the drawing: ${lost}.`,
    unseen && `Not shown, but kept for BPMN files: ${unseen}.`,
  ];
  // Up to three sentences become one string, and nothing to say gives an empty list.
  return warning.some(Boolean) ? [warning.filter(Boolean).join(' ')] : [];
}

const listOf = (leftOut: Source['leftOut']): string =>
  [...leftOut].map(([name, count]) => `${count} ${name}`).join(', ');

/** What a file that is made of the drawing will lack. */
const lossesOf = ({ leftOut, kept }: Source, elements: readonly Element[]): string =>
  [listOf(leftOut), lostDetails(elements.filter(element => !kept.has(element)))].filter(Boolean).join(', ');

function drawPlane(doc: Doc, page: Page, plane: Element, source: Source): void {
  const shapes = bpmnChildren(plane, 'BPMNShape');
  const edges = bpmnChildren(plane, 'BPMNEdge');
  // Two opposite corners per shape are enough for the extent; a shape without bounds adds none.
  const corners = shapes.flatMap(shown => {
    const box = boundsOf(shown);
    return box ? [box, { x: box.x + box.w, y: box.y + box.h }] : [];
  });
  const points = [...corners, ...edges.flatMap(waypointsOf)];
  // Without any point there is no extent to measure, so the page keeps its size.
  if (points.length === 0) return;
  const extent = pointsBounds(points);
  const toPage: ToPage = ({ x, y }) => ({
    x: (x - extent.x) / BPMN_PPI + MARGIN,
    y: (y - extent.y) / BPMN_PPI + MARGIN,
  });
  // The page grows but never shrinks below the template: an extent 1010 wide at 96 to the inch
  // needs 1010 / 96 + 1 = 11.521 inches.
  page.w = Math.max(page.w, rounded(extent.w / BPMN_PPI + 2 * MARGIN, 3));
  page.h = Math.max(page.h, rounded(extent.h / BPMN_PPI + 2 * MARGIN, 3));

  // Shapes come first because edges look up their ends in placed, and names are cleared last, when
  // the connectors to avoid are there.
  const placed = placeElements(doc, page, shapes, toPage, source);
  joinContainers(placed, source);
  for (const shape of placed.values()) if (shape.cont?.kind === 'swimlane') fitHeading(shape, page);
  for (const edge of edges) drawEdge(doc, page, edge, toPage, placed, source);
  clearNames(doc, page, placed.values());
}
