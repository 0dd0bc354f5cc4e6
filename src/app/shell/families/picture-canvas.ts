/** A picture drawn on a canvas, with its own size in pixels. */
export interface PictureCanvas {
  canvas: HTMLCanvasElement;
  w: number;
  h: number;
  naturalW: number;
  naturalH: number;
}

/** Draws the picture of a data address, made smaller when its larger side has more than the given pixels. */
export async function loadPictureCanvas(data: string, largest = 4096): Promise<PictureCanvas> {
  const image = new Image();
  image.src = data;
  try {
    await image.decode();
  } catch {
    throw new Error('The picture could not be read.');
  }
  const naturalW = image.naturalWidth || 1;
  const naturalH = image.naturalHeight || 1;
  const scale = Math.min(1, largest / Math.max(naturalW, naturalH));
  const [w, h] = [naturalW, naturalH].map(side => Math.max(1, Math.round(side * scale))) as [number, number];
  const canvas = document.createElement('canvas');
  canvas.width = w;
  canvas.height = h;
  canvas.getContext('2d', { willReadFrequently: true })!.drawImage(image, 0, 0, w, h);
  return { canvas, w, h, naturalW, naturalH };
}
