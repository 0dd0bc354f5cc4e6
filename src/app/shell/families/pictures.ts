/*
 * Defines the commands that adjust, reset, replace and automatically balance the selected
 * pictures, along with the helpers that find those pictures. Adjustments are gathered in a map
 * from shape id to values, and adjust writes the whole map in one step, so a command on several
 * pictures is undone at once. Commands that wait for a file or for decoding do so before their
 * step begins, and then check again that the picture is still there.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { clamp } from '../../core/geometry/rect.ts';
import { cropPicture, cropToFill, UNCROPPED } from '../../core/pages/crop-picture.ts';
import { store } from '../../core/store/store.ts';
import type { ImageSpec, Shape } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { keepPicture } from '../../ui/add-picture.ts';
import { def } from '../../ui/commands.ts';
import { pickPictures } from '../../ui/picture-files.ts';
import { imageSize } from '../../ui/picture-size.ts';
import { loadPictureCanvas } from './picture-canvas.ts';

export type PictureShape = Shape & { image: ImageSpec };

/**
 * Tells the compiler as well that image is present, so selectedPictures gives shapes whose image
 * can be read without a check.
 */
export const isPicture = (shape: Shape): shape is PictureShape => shape.image !== undefined;

export const selectedPictures = (): PictureShape[] => store.selShapes.filter(isPicture);

const hasPicture = () => store.selShapes.some(isPicture);

type Adjustments = Pick<ImageSpec, 'brightness' | 'contrast' | 'recolor' | 'transparency'>;

/** An undoable step that changes how pictures look; a value that is nothing goes. */
function adjust(label: string, values: ReadonlyMap<string, Adjustments>): void {
  store.exec(label, (_, page) => {
    for (const [id, adjustments] of values) {
      // A 0 or an empty value becomes undefined here, so a neutral setting is removed from the
      // picture instead of being stored. Keys that are not in the map's values are left alone.
      const given = Object.entries(adjustments).map(([key, value]) => [key, value || undefined]);
      applyChange(page.shapes[id]!.image!, Object.fromEntries(given));
    }
  });
}

const forSelected = (adjustments: Adjustments) => new Map(selectedPictures().map(({ id }) => [id, adjustments]));

def('pictureAdjust', {
  label: 'Adjust Picture',
  icon: 'sun',
  needs: 'choice',
  enabled: hasPicture,
  run: (given: Adjustments = {}) => {
    const keys = ['brightness', 'contrast', 'recolor', 'transparency'] as const;
    // Takes only the four known keys, and only those that were given. A key given as undefined
    // still counts and clears its setting, while a missing one keeps it.
    const wanted = keys.filter(key => key in given).map(key => [key, given[key]]);
    adjust('Adjust Picture', forSelected(Object.fromEntries(wanted)));
  },
});

def('pictureTransparency', {
  label: 'Transparency',
  icon: 'droplet',
  needs: 'choice',
  enabled: hasPicture,
  run: (transparency?: number) => {
    // Written as a negated range so that NaN is turned away too, since every comparison with it is
    // false. Both 0 and 1 are allowed, and 0 removes the setting.
    if (typeof transparency !== 'number' || !(transparency >= 0 && transparency <= 1)) return;
    adjust('Picture Transparency', forSelected({ transparency }));
  },
});

def('resetPicture', {
  label: 'Reset Picture',
  icon: 'undo',
  enabled: hasPicture,
  run: () => {
    const pictures = selectedPictures();
    store.exec('Reset Picture', (_, page) => {
      // The list was made before the step, so image still tells the old crop and box while the
      // shape in the draft is being changed. Uncropping comes first, while the shape still has its
      // crop; after that only the asset is given.
      for (const { id, image } of pictures) {
        const shape = page.shapes[id]!;
        // The whole picture needs its room back.
        if (image.crop && !image.box) cropPicture(page, shape, UNCROPPED);
        applyChange(shape, { image: { asset: image.asset } });
      }
    });
  },
});

def('changePicture', {
  label: 'Change Picture',
  icon: 'image',
  tip: 'Replace the picture and keep its size and position.',
  enabled: () => store.sel.length === 1 && hasPicture(),
  run: async () => {
    const [shape] = selectedPictures();
    // Nothing picked leaves picture undefined, and the command ends without a step.
    const [picture] = await pickPictures(false);
    if (!shape || !picture) return;
    const size = await imageSize(picture.data, picture.name);
    store.exec('Change Picture', (doc, page) => {
      // The user may have gone on working while the file was picked and measured. If the shape has
      // lost its picture or is no longer on the page, nothing is replaced.
      const { image } = page.shapes[shape.id] ?? {};
      if (!image) return;
      image.asset = keepPicture(doc, picture.data, picture.mime, picture.name);
      // In a frame of its own a picture is fitted when it is drawn.
      if (image.box) return;
      const before = shape.image.crop ?? UNCROPPED;
      const crop = cropToFill(shape, size, before);
      // When cropToFill hands back the same object, the old crop already suits the new picture.
      // Skipping it then keeps an uncropped picture from getting a crop of zeros.
      if (crop !== before) image.crop = crop;
    });
  },
});

// Balance

const MEASURABLE = /^data:image\/(?:png|jpe?g|gif|webp|bmp)[;,]/i;

/** Pixels with less alpha are not seen. */
const LEAST_ALPHA = 16;

/** Brightness and contrast that let red, green, blue and alpha values use the whole range; null when nothing is seen. */
export function balanceOf(pixels: Uint8ClampedArray): { brightness: number; contrast: number } | null {
  // The least starts at the top and the most at the bottom, so the first seen pixel sets both.
  let [count, sum, least, most] = [0, 0, 255, 0];
  for (let i = 0; i < pixels.length; i += 4) {
    if (pixels[i + 3]! < LEAST_ALPHA) continue;
    // The weights add up to 1, so a tone lies between 0 and 255 like the colours themselves.
    const tone = 0.2126 * pixels[i]! + 0.7152 * pixels[i + 1]! + 0.0722 * pixels[i + 2]!;
    count++;
    sum += tone;
    least = Math.min(least, tone);
    most = Math.max(most, tone);
  }
  if (!count) return null;
  // The floor of 0.15 keeps an even colour from dividing by 0 below. For tones from 51 to 204 the
  // range is 0.6, and 1 / 0.6 - 1 gives a contrast of 0.667.
  const range = Math.max(0.15, (most - least) / 255);
  return {
    brightness: rounded(clamp((0.5 - sum / count / 255) * 0.6, -0.4, 0.4), 3),
    contrast: rounded(clamp(1 / range - 1, -0.3, 0.8), 3),
  };
}

def('autoBalance', {
  label: 'Auto Balance',
  icon: 'wand',
  tip: 'Set brightness and contrast so the picture uses the whole range of tones.',
  enabled: hasPicture,
  run: async () => {
    const balances = new Map<string, Adjustments>();
    for (const { id, image } of selectedPictures()) {
      const data = store.doc.assets[image.asset]?.data ?? '';
      if (!MEASURABLE.test(data)) continue;
      // A copy of at most 256 pixels on its larger side is enough for a mean and a range, and far
      // quicker to go through than a large picture.
      const { canvas, w, h } = await loadPictureCanvas(data, 256);
      const balance = balanceOf(canvas.getContext('2d')!.getImageData(0, 0, w, h).data);
      if (balance) balances.set(id, balance);
    }
    // While the pictures were decoded, shapes may have been deleted or another page shown. adjust
    // takes it for granted that each id has a picture on the shown page, so the others have to go
    // first.
    for (const id of balances.keys()) if (!store.docPage.shapes[id]?.image) balances.delete(id);
    if (balances.size) adjust('Auto Balance', balances);
    else store.showToast('These pictures are already balanced, or can’t be measured.');
  },
});
