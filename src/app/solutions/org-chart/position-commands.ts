/*
 * Defines the commands that change how positions look: their type, card style, pictures and
 * divider line. The commands read the positions from the current document, then write to the draft
 * inside `store.exec` by id. Pictures go through `insertPictures`, which other code can use as
 * well and which works across pages, while style, visibility and divider concern the whole current
 * page.
 */
import { store } from '../../core/store/store.ts';
import type { Page, Shape } from '../../core/types/index.ts';
import { keepPicture } from '../../ui/add-picture.ts';
import { def } from '../../ui/commands.ts';
import { type PictureFile, pickPictures } from '../../ui/picture-files.ts';
import { chosen } from './arranging/layout-commands.ts';
import { setPositionType } from './position-type.ts';
import { isOrgShape, POSITION_TYPES } from './positions.ts';

const hasChosen = () => chosen().length > 0;

/** Every position of the page, hidden ones and those in groups too. */
export const allPositions = (page: Page = store.docPage): Shape[] => Object.values(page.shapes).filter(isOrgShape);

def('orgSetType', {
  label: 'Position Type',
  icon: 'user',
  needs: 'choice',
  enabled: hasChosen,
  run: (type?: unknown) => {
    // The argument can be anything, so it is looked up in the known types; another value changes
    // nothing.
    const name = POSITION_TYPES.find(known => known === type);
    if (!name) return;
    const positions = chosen();
    store.exec('Position Type', (doc, page) => {
      for (const { id } of positions) setPositionType(doc, page, id, name);
    });
  },
});

/** The bubble and the badge have round pictures. */
export const isRound = (style: unknown): boolean => style === 3 || style === 9;

const CARD_STYLES = 10;

def('orgStyle', {
  label: 'Shape Style',
  icon: 'quickStyles',
  needs: 'choice',
  run: (style?: unknown) => {
    // Only whole numbers from 0 to 9 pass; a string such as "3" isn't an integer here and is
    // refused.
    if (!Number.isInteger(style) || Number(style) < 0 || Number(style) >= CARD_STYLES) return;
    const positions = allPositions();
    store.exec('Org Chart Style', (_, page) => {
      for (const { id, sol, image } of positions) {
        const shape = page.shapes[id]!;
        shape.sol = { ...sol, style: Number(style) };
        // The roundness is stored with the image when it is inserted, so it has to follow each
        // change of style.
        if (image) shape.image!.round = isRound(style);
      }
    });
  },
});

/** The picture of a position, in its frame at the left. */
export function positionImage({ w, h, sol }: Shape, asset: string): NonNullable<Shape['image']> {
  // The box is in fractions of the card, and the picture is square. For a card of 2 by 1 the size
  // is min(0.8, 0.6) = 0.6, which gives w 0.3, h 0.6 and y 0.2, centred in the height.
  const size = Math.min(0.8 * h, 0.3 * w);
  const box = { x: 0.04, y: (h - size) / 2 / h, w: size / w, h: size / h };
  return { asset, box, round: isRound(sol?.style) };
}

/** A position and its picture. */
export interface Portrait {
  page: string;
  id: string;
  picture: PictureFile;
}

/** Puts pictures into positions, on whatever page they are. */
export function insertPictures(label: string, pictures: readonly Portrait[]): void {
  store.execDoc(label, doc => {
    const pages = new Map(doc.pages.map(page => [page.id, page]));
    for (const { page, id, picture } of pictures) {
      // The page and the position must still exist, or this throws; callers take both ids from the
      // current document.
      const shape = pages.get(page)!.shapes[id]!;
      // The whole image is replaced, so a transparency left from hiding goes with the old one, in
      // step with `showPicture` below.
      shape.image = positionImage(shape, keepPicture(doc, picture.data, picture.mime, picture.name));
      shape.sol = { ...shape.sol, showPicture: true };
    }
  });
}

def('orgInsertPicture', {
  label: 'Insert Picture',
  icon: 'image',
  enabled: hasChosen,
  run: async () => {
    const ids = chosen().map(({ id }) => id);
    const [picture] = await pickPictures(false);
    // The document may change while the user picks a file, so the ids noted before are checked
    // again.
    const there = ids.filter(id => isOrgShape(store.docPage.shapes[id]));
    if (!picture || there.length === 0) return;
    // Who stands on several pages has one face.
    const copied = new Set(there.flatMap(id => store.docPage.shapes[id]!.sol!.syncId ?? []));
    const places = store.doc.pages.flatMap(page =>
      allPositions(page)
        .filter(({ id, sol }) => (page === store.docPage && there.includes(id)) || copied.has(sol!.syncId ?? ''))
        .map(({ id }) => ({ page: page.id, id, picture })),
    );
    insertPictures('Insert Picture', places);
  },
});

def('orgTogglePictures', {
  label: 'Show/Hide Pictures',
  icon: 'eye',
  run: () => {
    const positions = allPositions().filter(({ image }) => image);
    if (positions.length === 0) return store.showToast('No position on this page has a picture.');
    // A card without the flag counts as shown. If some show and some don't, the first run hides
    // all and the next shows all.
    const isShown = positions.some(({ sol }) => sol?.showPicture !== false);
    store.exec('Show/Hide Pictures', (_, page) => {
      for (const { id, sol } of positions) {
        const shape = page.shapes[id]!;
        shape.sol = { ...sol, showPicture: !isShown };
        // Hiding keeps the image and makes it fully transparent, so it can come back without a new
        // file.
        if (isShown) shape.image!.transparency = 1;
        else if (shape.image!.transparency !== undefined) delete shape.image!.transparency;
      }
    });
  },
});

def('orgDivider', {
  label: 'Divider Line',
  tip: 'Show a line between the name and the title in each position.',
  checked: () => Boolean(store.docPage.layout.orgDivider),
  run: () => {
    // Read before the change and kept on the page's layout, so one flag serves all its cards.
    const isOn = Boolean(store.docPage.layout.orgDivider);
    store.exec('Divider Line', (_, page) => {
      page.layout.orgDivider = !isOn;
    });
  },
});
