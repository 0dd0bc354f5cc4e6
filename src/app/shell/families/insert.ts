/*
 * Inserts pictures, a chart, a linked file or a text box. Picture sizes are read first, because
 * that takes time, and then a single store step adds the shapes, so a picture that can't be read
 * leaves the page unchanged. Chart and file share a helper that finds a free place for a built-in
 * master and gives back the new id. The text box makes no shape yet: it sets the tool and the text
 * direction in the store.
 */
import { builtinMaster } from '../../core/catalogue/catalogue.ts';
import { type PlaceOptions, placeMaster } from '../../core/masters/place.ts';
import { sizeOnPage } from '../../core/masters/size-on-page.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Master, Page, Point, Shape } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { base } from '../../lib/file-name.ts';
import { newId } from '../../lib/ids.ts';
import { addPicture } from '../../ui/add-picture.ts';
import { def } from '../../ui/commands.ts';
import { mimeOf, type PictureFile, pickPictures } from '../../ui/picture-files.ts';
import { fitPictureSize, imageSize } from '../../ui/picture-size.ts';
import { say } from '../../ui/say.ts';
import { clearOfOthers, freePlace, viewCenter } from '../../ui/view-area.ts';
import { TEXT_BY_KEYS } from '../edit/tools.ts';

// Pictures

/** How far each of several pictures lies to the right of and below the one before it. */
const STAGGER = 0.25;

/** Puts pictures on the page, the first at a point, else all where they hide nothing. Rejects when one can't be shown. */
export async function placePictures(pictures: readonly PictureFile[], at?: Point): Promise<void> {
  // An empty choice ends here, so no step without effect is made.
  if (!pictures.length) return;
  // All sizes are known before the step starts; one that fails rejects the whole call.
  const sizes = await Promise.all(pictures.map(picture => imageSize(picture.data, picture.name)));
  const { x, y } = at ?? viewCenter();
  store.exec('Insert Picture', (doc, page) => {
    // The offset grows with the index: the third picture lies 2 × 0.25 = 0.5 to the right of and
    // below the first.
    const added = pictures.map(({ data, mime, name }, i) => {
      const { w, h } = fitPictureSize(sizes[i]!, page);
      return addPicture(doc, page, data, mime, name, { x: x + i * STAGGER, y: y + i * STAGGER }, w, h).id;
    });
    // A given point is kept as it is. Without one, the pictures start at the middle of the view
    // and are then moved clear of other shapes.
    return at ? added : clearOfOthers(page, added, true);
  });
}

def('insertPicture', {
  label: 'Pictures',
  icon: 'image',
  run: async () => placePictures(await pickPictures()),
});

def('onlinePictures', { label: 'Online Pictures', icon: 'globe', run: () => store.openDialog('onlinePictures') });

/** Puts a picture from the web on the page if it is still wanted when it has come; rejects when it can't be read. */
export async function insertOnlinePicture(
  address: string,
  name: string,
  alt?: Shape['alt'],
  isWanted = () => true,
): Promise<void> {
  if (!bridge) return;
  const answer = await bridge.netGet(address, 'bytes');
  // Parameters behind the type are cut off: “image/png; q=1” gives “image/png”. If the answer
  // names no type, it is taken from the address without its query and fragment.
  const mime = answer.mime.split(';')[0]!.trim() || mimeOf(address.replace(/[?#].*$/s, ''));
  const data = bytesToDataUrl(answer.data, mime);
  const size = await imageSize(data, name);
  // Asked after both waits and right before the step, so an insertion that was called off while
  // the picture loaded changes nothing.
  if (!isWanted()) return;
  store.exec('Insert Online Picture', (doc, page) => {
    // Pictures from the web are fitted with 0.5 as a further argument, unlike those from files.
    const { w, h } = fitPictureSize(size, page, 0.5);
    const picture = addPicture(doc, page, data, mime, name, viewCenter(), w, h);
    if (name) picture.name = name;
    if (alt) picture.alt = { ...alt };
    return clearOfOthers(page, [picture.id], true);
  });
}

// Charts and files

/** An undoable step that puts a built-in master near the middle of the view; gives the id of the shape. */
function insertMaster(
  label: string,
  master: Master | undefined,
  options: PlaceOptions = {},
  finish: (shape: Shape, doc: Doc, page: Page) => void = () => {},
): string | undefined {
  if (!master) return undefined;
  // Filled in by the step below, as the id is not known before the shape is placed.
  let id: string | undefined;
  // Later spreads win: the size on the page replaces the master's own, and sizes in the options
  // replace both. The search for a free place thus uses the size that the shape will get.
  const { x, y } = freePlace({ ...master, ...sizeOnPage(master, store.docPage), ...options }, true);
  store.exec(label, (doc, page) => {
    const shape = placeMaster(doc, page, master, x, y, options);
    // Runs inside the same step, so placing the shape and finishing it are undone together.
    finish(shape, doc, page);
    id = shape.id;
    return [id];
  });
  return id;
}

def('insertChart', {
  label: 'Chart',
  icon: 'chart',
  search: 'graph',
  enabled: () => builtinMaster('chart.column') !== undefined,
  run: () => {
    const id = insertMaster('Insert Chart', builtinMaster('chart.column'));
    // The dialog needs the id of the new shape, so it opens after the step and not at all when
    // nothing was placed.
    if (id) store.openDialog('chartData', { id, isNew: true });
  },
});

def('insertObject', {
  label: 'Object',
  icon: 'object',
  run: async () => {
    const filters = [{ name: 'All Files', extensions: ['*'] }];
    // Without a bridge the path is undefined, and the command ends as it does when no file is
    // chosen.
    const path = await bridge?.openDialog({ title: 'Insert Object', filters });
    if (!path) return;
    // Either master will do, because the finishing step sets the same outline, name and style for
    // both.
    const master = builtinMaster('text.note') ?? builtinMaster('basic.foldedCorner');
    const name = base(path);
    // The file itself is not read: the shape shows its name and links to its path, which a double
    // click follows.
    insertMaster('Insert Object', master, { w: 1, h: 1.2, text: name }, shape => {
      Object.assign(shape, {
        name: 'Object',
        geom: { t: 'preset', p: 'foldedCorner' },
        links: [{ id: newId('hl'), address: path, desc: name, isDefault: true }],
        beh: { ...shape.beh, dblClick: 'hyperlink' },
        style: { ...shape.style, char: { size: 8 }, block: { vAlign: 'bottom' } },
      } satisfies Partial<Shape>);
    });
  },
});

def('textBox', {
  label: 'Text Box',
  icon: 'textBox',
  run: (direction?: 'vertical') => {
    store.setTool('text');
    // Set at each call, so a plain text box after a vertical one is horizontal again.
    store.textVertical = direction === 'vertical';
    say(TEXT_BY_KEYS);
  },
});
