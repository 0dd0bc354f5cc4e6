/*
 * Registers the commands that insert a CAD drawing, open its properties and convert it, and offers
 * the last two in the shape menu and the first of those on double click. Inserting goes from the
 * picked path through reading and placing to the properties dialog. An SVG leaves that path early
 * and goes in as a plain picture. Reading happens before the store is edited, since the edit
 * itself can't wait for anything.
 */
import { dblClickHooks, shapeMenuHooks } from '../../core/registries/hooks.ts';
import { store } from '../../core/store/store.ts';
import type { Point, Shape } from '../../core/types/index.ts';
import { type CadFile, cadDrawing, cadOf, placeCad, readCad, sizeToParse } from '../../exchange/dxf/cad-picture.ts';
import { leftOutNote } from '../../exchange/dxf/left-out.ts';
import { sayingSo } from '../../exchange/dxf/reading.ts';
import { bridge } from '../../lib/bridge.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { base, extOf } from '../../lib/file-name.ts';
import { reasonOf } from '../../lib/reason.ts';
import { readUserFile } from '../../lib/user-files.ts';
import { addPicture } from '../../ui/add-picture.ts';
import { def } from '../../ui/commands.ts';
import { info } from '../../ui/message.ts';
import { fitPictureSize, imageSize } from '../../ui/picture-size.ts';
import { clearOfOthers, viewCenter } from '../../ui/view-area.ts';

const SVG = 'image/svg+xml';
/**
 * Serves both as the title of the file picker and as the name of the undo step.
 */
const INSERT = 'Insert CAD Drawing';

/** The file at a path; nothing when it can't be read, which the user is told. */
async function readCadFile(path: string): Promise<CadFile | undefined> {
  const name = base(path);
  try {
    const bytes = await readUserFile(path);
    return await sayingSo(name, bytes.length, () => readCad(bytes, name));
  } catch (error) {
    await info(`Orvandel couldn't read ${name}.`, reasonOf(error));
    return undefined;
  }
}

async function insertSvg(path: string, at: Point): Promise<void> {
  const data = bytesToDataUrl(await readUserFile(path), SVG);
  // The size has to be known before the edit starts, because it is found asynchronously and the
  // edit is synchronous.
  const pixels = await imageSize(data, base(path));
  store.exec(INSERT, (doc, page) => {
    const { w, h } = fitPictureSize(pixels, page, 0.9);
    const picture = addPicture(doc, page, data, SVG, base(path), at, w, h);
    picture.name = 'CAD Drawing';
    return [picture.id];
  });
}

def('insertCad', {
  label: 'CAD Drawing',
  icon: 'cad',
  tip: 'Insert a drawing from a CAD program (DXF), with its layers and drawing scale.',
  run: async () => {
    const path = await bridge?.openDialog({
      title: INSERT,
      filters: [
        { name: 'AutoCAD Interchange (DXF)', extensions: ['dxf'] },
        { name: 'Scalable Vector Graphics (SVG)', extensions: ['svg'] },
      ],
    });
    // Covers a cancelled picker and a missing bridge alike.
    if (!path) return;
    // Taken before the file is read, so the drawing lands where the user was looking when picking
    // it, even if reading takes long.
    const at = viewCenter();
    // Whatever doesn't end in svg is read as DXF, and a file that isn't one is reported by
    // `readCadFile`.
    if (extOf(path) === 'svg') return insertSvg(path, at);
    const file = await readCadFile(path);
    if (!file) return;
    const { model, source, name } = file;
    // If the edit doesn't go through, there is nothing to open a dialog on.
    if (!store.exec(INSERT, (doc, page) => clearOfOthers(page, [placeCad(doc, page, model, source, name, at).id])))
      return;
    const note = leftOutNote(model);
    if (note) store.showToast(note);
    // The edit has just selected the new drawing. `fresh` makes Cancel run undo, so no other
    // undoable step may come between the insertion and this dialog.
    store.openDialog('cadProperties', { id: store.sel[0], fresh: true });
  },
});

/**
 * Decides whether the two commands below are enabled; their `run` relies on that and doesn't check
 * again.
 */
const selected = (): Shape | undefined => {
  const shape = store.primary;
  return shape && cadOf(shape) ? shape : undefined;
};

/** Opens a dialog on a CAD drawing, which is read first when it isn't known any more. */
async function openOn(dialog: string, shape: Shape): Promise<void> {
  // The result of `cadDrawing` isn't used here. The dialog asks for the drawing itself while it
  // renders, when it can no longer show that a long reading is going on.
  const size = sizeToParse(store.doc, shape);
  if (size) await sayingSo(cadOf(shape)!.file, size, () => cadDrawing(store.doc, shape));
  store.openDialog(dialog, { id: shape.id });
}

def('cadProperties', {
  label: 'CAD Drawing Properties',
  icon: 'cad',
  tip: 'Scale, units, layers and protection of the CAD drawing.',
  enabled: () => selected() !== undefined,
  run: () => openOn('cadProperties', selected()!),
});

def('cadConvert', {
  label: 'Convert CAD Drawing',
  icon: 'shapes',
  tip: 'Turn the CAD drawing into shapes on layers, which you can edit.',
  enabled: () => selected() !== undefined,
  run: () => openOn('cadConvert', selected()!),
});

shapeMenuHooks.add(shape =>
  cadOf(shape)
    ? [
        { sep: true },
        {
          label: 'CAD Drawing Object',
          icon: 'cad',
          sub: [
            { label: 'Properties...', cmd: 'cadProperties' },
            { label: 'Convert...', cmd: 'cadConvert' },
          ],
        },
      ]
    : undefined,
);

// The selection is set first, so that it matches the drawing the dialog opens on. The handler
// answers at once and doesn't wait for the drawing to be read.
dblClickHooks.add(shape => {
  if (!cadOf(shape)) return undefined;
  store.select([shape.id]);
  void openOn('cadProperties', shape);
  return true;
});
