import { store } from '../../core/store/store.ts';
import type { Asset, Doc } from '../../core/types/index.ts';
import { def } from '../../ui/commands.ts';
import { loadPictureCanvas } from './picture-canvas.ts';
import { isPicture, type PictureShape, selectedPictures } from './pictures.ts';

const allPictures = (doc: Doc): PictureShape[] =>
  doc.pages.flatMap(page => Object.values(page.shapes).filter(isPicture));

/** Inches that the whole picture would have on its larger side, as large as its visible part is shown. */
function shownSize({ w, h, image: { crop } }: PictureShape): number {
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

async function compressPictures(ppi: number, all: boolean): Promise<void> {
  const { doc } = store;
  const everywhere = allPictures(doc);
  const chosen = new Set((all ? everywhere : selectedPictures()).map(({ image }) => image.asset));
  // A picture shown several times has to do for the largest of them, chosen or not.
  const sizes = new Map<string, number>();
  for (const shape of everywhere) {
    const { asset } = shape.image;
    if (chosen.has(asset)) sizes.set(asset, Math.max(sizes.get(asset) ?? 0, shownSize(shape)));
  }

  const smaller = new Map<string, Pick<Asset, 'data' | 'mime'>>();
  for (const [id, inches] of sizes) {
    const asset = doc.assets[id];
    const result = asset && (await compressed(asset, inches, ppi).catch(() => null));
    if (result) smaller.set(id, result);
  }
  let saved = 0;
  store.execDoc('Compress Pictures', draft => {
    for (const [id, result] of smaller) {
      const asset = draft.assets[id];
      // The drawing may have changed meanwhile.
      if (asset?.data !== doc.assets[id]!.data) continue;
      saved += asset.data.length - result.data.length;
      Object.assign(asset, result);
    }
  });
  store.showToast(
    saved
      ? `Pictures compressed; the drawing is about ${Math.round((saved * 0.75) / 1024)} KB smaller.`
      : 'The pictures are already at or below that resolution.',
  );
}

def('compressPictures', {
  label: 'Compress Pictures...',
  icon: 'minimize',
  tip: 'Make embedded pictures smaller by lowering their resolution.',
  run: (how?: { ppi?: number; all?: boolean }) => {
    if (how === undefined) return store.openDialog('compressPictures');
    const ppi = Number(how?.ppi);
    if (ppi > 0 && Number.isFinite(ppi)) return compressPictures(ppi, Boolean(how.all));
  },
});
