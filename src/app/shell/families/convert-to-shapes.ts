/*
 * Turns selected SVG pictures into groups of editable shapes. The command gathers the pictures,
 * then `unfold` replaces them one at a time on the draft page, all within one undoable step. The
 * converter is reached through a slot, and the command stays disabled while that slot is empty.
 * Counts gathered inside the step decide what the user is told afterwards.
 */
import { cropPicture, UNCROPPED, wholeLength } from '../../core/pages/crop-picture.ts';
import { slots } from '../../core/slots.ts';
import { store } from '../../core/store/store.ts';
import { shapeGeometry } from '../../core/style/geometry.ts';
import type { Doc, Page, Shape } from '../../core/types/index.ts';
import { deepCopy, plain } from '../../core/update.ts';
import { dataUrlToBytes } from '../../lib/data-url.ts';
import { def, run } from '../../ui/commands.ts';
import { type PictureShape, selectedPictures } from './pictures.ts';

const dataOf = ({ image }: PictureShape): string => store.doc.assets[image.asset]?.data ?? '';

const svgPictures = () => selectedPictures().filter(shape => /^data:image\/svg\+xml/i.test(dataOf(shape)));

const isCad = ({ sol }: Shape) => Boolean(sol && 'cad' in sol && sol.cad);

/**
 * Puts a group of shapes in the place of a picture, for all that refers to it too; gives how many shapes. What was cut
 * away of the picture is there again.
 */
function unfold(doc: Doc, page: Page, picture: PictureShape): number {
  const { crop, box } = picture.image;
  // A picture in a frame of its own is as large as the frame, whatever is cut away.
  const { l, t, r, b } = (!box && crop) || UNCROPPED;
  const [w, h] = [wholeLength(picture.w, l, r), wholeLength(picture.h, t, b)];
  const svg = new TextDecoder().decode(dataUrlToBytes(dataOf(picture))?.bytes);
  const children = slots.svgToShapes!(doc, page, svg, { x: 0, y: 0, w, h });
  // Leaves before the picture itself is changed, so one that yields no shapes stays a picture.
  if (!children.length) return 0;
  // Has to come before the copy below, which takes over the frame of the uncropped picture.
  if (crop && !box) cropPicture(page, page.shapes[picture.id]!, UNCROPPED);
  const { image: _image, geom: _geom, style: _style, master: _master, ...kept } = plain(page.shapes[picture.id]!);
  const { cxn } = shapeGeometry(doc, picture);
  const conns = cxn.length > 0 ? { conns: deepCopy(cxn) } : {};
  // The group keeps the picture's id, so whatever refers to that id still finds it. Connection
  // points of the picture's own win over those copied from its geometry, because `kept` is spread
  // later.
  page.shapes[picture.id] = { ...conns, ...kept, kind: 'group', name: picture.name || 'Group', children };
  for (const id of children) page.shapes[id]!.parent = picture.id;
  return children.length;
}

def('convertToShapes', {
  label: 'Convert to Shapes',
  icon: 'shapes',
  tip: 'Turn the selected SVG picture into shapes you can edit, in a group.',
  enabled: () => slots.svgToShapes !== undefined && svgPictures().length > 0,
  run: () => {
    const pictures = svgPictures();
    // A single selected CAD drawing has a command of its own.
    if (store.sel.length === 1 && isCad(store.primary!)) return run('cadConvert');
    let made = 0;
    let done = false;
    store.exec('Convert to Shapes', (doc, page) => {
      const groups = pictures.filter(picture => {
        const count = unfold(doc, page, picture);
        made += count;
        return count > 0;
      });
      // Stays false if the step doesn't run through, and then no message about the result appears.
      done = true;
      return groups.length ? groups.map(({ id }) => id) : undefined;
    });
    if (!done) return;
    store.showToast(
      made
        ? `Made ${made} shape${made === 1 ? '' : 's'}. Ungroup to work with them one by one.`
        : 'Nothing in this picture can be turned into shapes.',
    );
  },
});
