/*
 * Puts whole diagrams made from templates through copying, deleting, nearly every command and
 * repeated layout, and checks rules that should hold for any drawing. `allFaults` finds broken
 * references in a page, and `runAll` runs commands one by one, lets a callback judge the result
 * and undoes it. The tests share one store, so each starts by setting a document. Many checks
 * compare objects by identity, which works because an edit leaves untouched shapes and earlier
 * documents as they were.
 */
import { expect, test } from 'vitest';
import '../canvas/boolean/index.ts';
import '../canvas/clipboard/commands.ts';
import '../canvas/ink/index.ts';
import '../canvas/menus/index.ts';
import '../canvas/points/index.ts';
import { newLayer } from '../core/model/create.ts';
import { copyShapes } from '../core/pages/copy.ts';
import { deleteShapes } from '../core/pages/delete.ts';
import { namedShapes } from '../core/registries/references.ts';
import { store } from '../core/store/store.ts';
import { faults } from '../core/testing/random.ts';
import type { Doc, Layer, Page, Shape } from '../core/types/index.ts';
import { update } from '../core/update.ts';
import '../library/stencils/index.ts';
import { offeredTemplates, templateById } from '../library/templates/catalogue.ts';
import { makeFromTemplate } from '../library/templates/new-drawing.ts';
import { startersOf } from '../library/templates/template.ts';
import '../shell/edit/index.ts';
import '../shell/families/index.ts';
import { C, enabled, run } from '../ui/commands.ts';

// Loaded at once for their side effects, so that the commands and templates they register are
// there before the samples below are gathered.
import.meta.glob('../{data,dialogs,exchange,schedule,solutions}/**/index.ts', { eager: true });

/** Every text in a value, the keys of its records too. */
function* textsIn(value: unknown): Iterable<string> {
  if (typeof value === 'string') yield value;
  if (value === null || typeof value !== 'object') return;
  for (const [key, part] of Object.entries(value)) {
    yield key;
    yield* textsIn(part);
  }
}

/** What is wrong with a page, ids in fields that `addReference` doesn't know included. */
function allFaults(page: Page): string[] {
  const isHere = (id: string) => Object.hasOwn(page.shapes, id);
  // The shape's own id, its parent and its children are taken out, so that these aren't reported
  // as unknown references.
  const ofShape = ({ id, parent: _, children: _children, ...fields }: Shape) => {
    const named = new Set(namedShapes(page.shapes[id]!));
    // The name is blanked because it may happen to equal an id without being a reference. A text
    // counts as unknown if it is the id of a shape here that `namedShapes` doesn't list.
    const unknown = [...textsIn({ ...fields, name: '' })].filter(text => isHere(text) && !named.has(text));
    // The opposite fault: a listed reference whose shape is no longer on the page.
    const gone = [...named].filter(other => !isHere(other));
    return [...unknown.map(other => `${id} names ${other}`), ...gone.map(other => `${id} misses ${other}`)];
  };
  return [...faults(page), ...Object.values(page.shapes).flatMap(ofShape)];
}

/**
 * One row for each starter of each template; the two names fill the test title, and `i` picks the
 * starter.
 */
const samples = offeredTemplates().flatMap(template =>
  startersOf(template).map(({ name }, i) => [template.name, name, template, i] as const),
);

test.each(samples)(
  '%s, %s: copies stand by themselves, and nothing names what was deleted',
  (_, _name, template, i) => {
    store.setDoc(makeFromTemplate(template, 'us', i));
    // Both still point to the state before the edits below, so `docPage` tells originals from
    // copies and `doc` proves the undoing.
    const { doc, docPage } = store;
    expect(allFaults(docPage)).toEqual([]);

    store.exec('Duplicate', (draft, page) => copyShapes(draft, docPage, page, docPage.root, 30, 0));
    const { shapes } = store.docPage;
    expect(Object.keys(shapes)).toHaveLength(2 * Object.keys(docPage.shapes).length);
    const copies = Object.values(shapes).filter(({ id }) => !docPage.shapes[id]);
    // A copy that names an original would change with it, or break when it is deleted. References
    // among copies must lead to copies.
    expect(copies.filter(copy => namedShapes(copy).some(id => docPage.shapes[id]))).toEqual([]);
    expect(allFaults(store.docPage)).toEqual([]);
    store.undo();

    // Deletes every second top shape, then the others: of five, first 0, 2 and 4, then 1 and 3. So
    // each is once deleted and once left behind, and links between neighbours are cut from both
    // ends.
    for (const part of [0, 1]) {
      store.exec('Delete', (_, page) =>
        deleteShapes(
          page,
          docPage.root.filter((_, at) => at % 2 === part),
        ),
      );
      expect(allFaults(store.docPage)).toEqual([]);
      store.undo();
    }
    // The very same object, not an equal one, must be back after the undone steps.
    expect(store.doc).toBe(doc);
  },
);

/** These write files, or need what only a window has. */
const LEFT_OUT =
  /^(undo|redo|repeat|save|export|email|snippetsExport|print|new|close|thesaurus|wordCount|pasteData|reduceFileSize|removePersonalInfo)/;

/** Runs commands on a drawing; what each made of it is given to `look` and then undone. */
async function runAll(
  doc: Doc,
  { ids = /./, isSelected = true }: { ids?: RegExp; isSelected?: boolean },
  look: (id: string, before: Page) => void,
): Promise<void> {
  for (const id of Object.keys(C).filter(id => ids.test(id) && !LEFT_OUT.test(id))) {
    store.setDoc(doc);
    // Read back from the store, since the checks below compare by identity.
    const before = store.doc;
    if (isSelected) store.select(store.docPage.root);
    // Asked after selecting, because the selection can decide whether a command is enabled.
    if (!enabled(id)) continue;
    // A dialog may wait for an answer.
    await Promise.race([run(id), new Promise(done => setTimeout(done))]);
    // Must come before the undo, while the store still holds what the command made.
    look(id, before.pages[0]!);
    // A command that changed nothing may leave no step, and one that did must leave exactly one,
    // however many edits it took.
    expect(store.undoStack.length, `steps of ${id}`).toBe(store.doc === before ? 0 : 1);
    // Also runs when there is no step; the document must then simply stay.
    store.undo();
    expect(store.doc === before, `${id} is undone`).toBe(true);
  }
}

const diagram = (id: string) => makeFromTemplate(templateById(id), 'us', true);

/** The diagram with everything on one layer. */
const onLayer = (id: string, layer: Partial<Layer>): Doc =>
  update(diagram(id), ({ pages: [page] }) => {
    page!.autoSize = false;
    // The given fields come last and so win over the defaults, and the fixed id is what the shapes
    // name below.
    page!.layers.push({ ...newLayer('Layer'), id: 'layer', ...layer });
    // Only top shapes are put on the layer; shapes inside groups keep the layers they have.
    for (const top of page!.root) page!.shapes[top]!.layers = ['layer'];
  });

function expectUnchanged(command: string, was: Page): void {
  // Found by id, as a command may add or move pages. If the page is gone, the empty record makes
  // each of its shapes count as changed.
  const now = store.doc.pages.find(page => page.id === was.id)?.shapes ?? {};
  // Compares identity, so even a shape rewritten with equal values is listed. Shapes that a
  // command adds are not, as only the old ones are gone through.
  const changed = Object.values(was.shapes).flatMap(({ id, name }) => (now[id] === was.shapes[id] ? [] : name));
  expect(changed, command).toEqual([]);
}

test.each(['flowchart', 'cff', 'org', 'brainstorm', 'timeline', 'calendar', 'gantt', 'pivot', 'floorPlan', 'erd'])(
  '%s: commands make one step each and leave a sound drawing, but nothing on a locked layer changes',
  async id => {
    // Checks the pages of the whole document, since a command may add pages or change others than
    // the one shown.
    await runAll(diagram(id), {}, command => expect(store.doc.pages.flatMap(allFaults), command).toEqual([]));
    await runAll(onLayer(id, { lock: true }), {}, expectUnchanged);
  },
);

test.each([
  ['cff', /^(cff|lane)/],
  ['timeline', /^timeline/],
  ['calendar', /^cal/],
  ['gantt', /^gantt/],
  ['pivot', /^pivot/],
] as const)('%s: commands leave a diagram alone that is hidden', async (id, ids) => {
  // Nothing is selected, so a command that changes something here must have found the hidden
  // diagram by itself.
  await runAll(onLayer(id, { visible: false }), { ids, isSelected: false }, expectUnchanged);
});

test.each([
  // Gauges that tap pipes, ends at points that a layout leaves, titles above drawings as wide as the page, and larger ones.
  ['pid', ['flow-tb', 'tree-lr', 'compact-lr']],
  ['chenDb', ['flow-lr', 'tree-tb']],
  ['marketing', ['flow-tb']],
  ['sixSigma', ['radial']],
  ['map3d', ['grid']],
])('%s: what is laid out again stays as it is', (id, styles) => {
  for (const style of styles) {
    store.setDoc(diagram(id));
    // The first layout may move things freely; its result is what the second one has to keep.
    run('relayout', style);
    const places = () => {
      const { w, h, shapes } = store.docPage;
      // Hundredths are enough: 2.004 and 2 both read 2, so tiny differences in the sums don't fail
      // the test.
      const rounded = (value: number) => Math.round(value * 100) / 100 + 0;
      return [w, h, ...Object.values(shapes).map(({ name, x, y }) => `${name} ${rounded(x)} ${rounded(y)}`)];
    };
    const first = places();
    run('relayout', style);
    // The style stands on both sides only so that a failure names it.
    expect([style, places()]).toEqual([style, first]);
  }
});
