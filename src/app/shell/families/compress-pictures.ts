import { type Crop, UNCROPPED } from '../../core/pages/crop-picture.ts';
import { store } from '../../core/store/store.ts';
import type { Asset, Doc, ImageSpec } from '../../core/types/index.ts';
import { cropWithin, cutPicture, shownPart } from '../../render/cut-pictures.ts';
import { def } from '../../ui/commands.ts';
import { loadPictureCanvas } from './picture-canvas.ts';
import { isPicture, type PictureShape, selectedPictures } from './pictures.ts';

const allPictures = (doc: Doc): PictureShape[] =>
  doc.pages.flatMap(page => Object.values(page.shapes).filter(isPicture));

/** Inches that the whole picture would have on its larger side, as large as its visible part is shown. */
function shownSize({ w, h }: PictureShape, crop: Crop | undefined): number {
  const cut = crop ? Math.max(crop.l + crop.r, crop.t + crop.b) : 0;
  return Math.max(w, h) / Math.max(0.05, 1 - cut);
}

const COMPRESSIBLE = /^data:image\/(?:png|jpe?g|webp|bmp)[;,]/i;

/** A picture with so many times the pixels needed, or fewer, is left as it is. */
const SLACK = 1.05;

/** The picture with fewer pixels; nothing when that makes it no smaller. */
async function compressed({ data }: Asset, inches: number, ppi: number): Promise<Pick<Asset, 'data' | 'mime'> | null> {
  if (!COMPRESSIBLE.test(data)) return null;
  const largest = Math.max(64, Math.round(inches * ppi));
  const { canvas, naturalW, naturalH } = await loadPictureCanvas(data, largest);
  if (Math.max(naturalW, naturalH) <= SLACK * largest && !/^data:image\/bmp/i.test(data)) return null;
  const mime = /^data:image\/jpe?g/i.test(data) ? 'image/jpeg' : 'image/png';
  const smaller = canvas.toDataURL(mime, 0.85);
  return smaller.length < data.length ? { data: smaller, mime } : null;
}

/** What none of the shapes shows that have the same picture. Masters, frames of their own and CAD drawings need it whole. */
function unseenPart({ masters }: Doc, shapes: readonly PictureShape[]): Crop {
  const { asset } = shapes[0]!.image;
  if (Object.values(masters).some(master => master.shapes?.some(({ image }) => image?.asset === asset)))
    return UNCROPPED;
  const parts = shapes.map(({ image, sol }) => (image.box || sol?.cad ? UNCROPPED : shownPart(image.crop)));
  const least = (side: keyof Crop) => Math.min(...parts.map(part => part[side]));
  return { l: least('l'), t: least('t'), r: least('r'), b: least('b') };
}

interface Smaller {
  asset: Asset;
  crops: ReadonlyMap<ImageSpec, Crop>;
}

/** A picture that several shapes may show, without what none of them does, and with the pixels that the largest needs. */
async function smallerPicture(doc: Doc, shapes: readonly PictureShape[], ppi: number): Promise<Smaller | null> {
  const asset = doc.assets[shapes[0]!.image.asset];
  if (!asset) return null;
  const cut = await cutPicture(asset, unseenPart(doc, shapes));
  const cropped = shapes.filter(({ image }) => cut && image.crop);
  const crops = new Map(cropped.map(({ image }) => [image, cropWithin(image.crop, cut!.gone)]));
  const inches = Math.max(...shapes.map(shape => shownSize(shape, crops.get(shape.image) ?? shape.image.crop)));
  const left = cut?.asset ?? asset;
  const result = await compressed(left, inches, ppi);
  return result || cut ? { asset: { ...left, ...result }, crops } : null;
}

async function compressPictures(ppi: number, all: boolean): Promise<void> {
  const { doc } = store;
  // A picture shown several times has to do for all of them, chosen or not.
  const uses = new Map<string, PictureShape[]>();
  for (const shape of allPictures(doc)) uses.set(shape.image.asset, [...(uses.get(shape.image.asset) ?? []), shape]);
  const chosen = all ? uses.keys() : new Set(selectedPictures().map(({ image }) => image.asset));
  const smaller = new Map<string, Smaller>();
  for (const id of chosen) {
    const result = await smallerPicture(doc, uses.get(id)!, ppi).catch(() => null);
    if (result) smaller.set(id, result);
  }
  // The drawing may have changed meanwhile.
  const now = new Set(allPictures(store.doc).map(({ image }) => image));
  for (const id of smaller.keys()) {
    const isSame = store.doc.assets[id] === doc.assets[id] && uses.get(id)!.every(({ image }) => now.has(image));
    if (!isSame) smaller.delete(id);
  }
  let saved = 0;
  store.execDoc('Compress Pictures', draft => {
    for (const [id, { asset }] of smaller) {
      saved += doc.assets[id]!.data.length - asset.data.length;
      draft.assets[id] = asset;
    }
    for (const [at, page] of store.doc.pages.entries()) {
      for (const { id, image } of Object.values(page.shapes).filter(isPicture)) {
        const crop = smaller.get(image.asset)?.crops.get(image);
        if (crop) draft.pages[at]!.shapes[id]!.image!.crop = crop;
      }
    }
  });
  store.showToast(
    saved > 0
      ? `Pictures compressed; the drawing is about ${Math.round((saved * 0.75) / 1024)} KB smaller.`
      : smaller.size > 0
        ? 'The cropped parts of the pictures are gone.'
        : 'The pictures are already at or below that resolution.',
  );
}

def('compressPictures', {
  label: 'Compress Pictures...',
  icon: 'minimize',
  tip: 'Make embedded pictures smaller: lower their resolution and remove what was cropped.',
  run: (how?: { ppi?: number; all?: boolean }) => {
    if (how === undefined) return store.openDialog('compressPictures');
    const ppi = Number(how?.ppi);
    if (ppi > 0 && Number.isFinite(ppi)) return compressPictures(ppi, Boolean(how.all));
  },
});
