import { bytesToDataUrl } from '../lib/data-url.ts';
import { bytesOfText } from '../lib/zip.ts';
import { fontsFor, type PictureFonts, PROBE, withFonts } from './picture-fonts.ts';

export const PICTURE_FAILED = 'The drawing could not be turned into a picture.';

/** The longest wait for fonts in milliseconds. */
const PATIENCE = 5000;

/** An SVG text as an image that can be drawn at once, with its fonts. */
export async function svgImage(svg: string): Promise<HTMLImageElement> {
  const fonts = await fontsFor(svg);
  if (!fonts) return load(svg);
  const image = await load(withFonts(svg, fonts));
  await fontsReady(image, fonts);
  return image;
}

/** Letters of an SVG text that an address can hold. */
const MOST_LETTERS = 1 << 28;

/**
 * An address for an SVG text. A picture in it may have pieces of web pages as labels: what shows these can be drawn, but not
 * read again, unless its address holds the whole text, which takes longer.
 */
function addressOf(svg: string): string {
  const isWhole = svg.includes('data:image/svg') && svg.length < MOST_LETTERS;
  return isWhole
    ? bytesToDataUrl(bytesOfText(svg), 'image/svg+xml')
    : URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
}

async function load(svg: string): Promise<HTMLImageElement> {
  const address = addressOf(svg);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    return image;
  } catch {
    throw new Error(PICTURE_FAILED);
  } finally {
    URL.revokeObjectURL(address);
  }
}

function surfaceOf(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const surface = canvas.getContext('2d', { willReadFrequently: true });
  if (!surface) throw new Error(PICTURE_FAILED);
  return surface;
}

/**
 * An image asks for its fonts when it is first drawn, shows no text until they are there, and doesn't tell when. So it is
 * drawn once, and then a second image with a character of each font until all of them show.
 */
async function fontsReady(image: HTMLImageElement, { probe, count }: PictureFonts): Promise<void> {
  surfaceOf(1, 1).drawImage(image, 0, 0, 1, 1);
  const letters = await load(probe);
  const surface = surfaceOf(count * PROBE, PROBE);
  const shows = (i: number) => surface.getImageData(i * PROBE, 0, PROBE, PROBE).data.some(value => value > 0);
  const end = performance.now() + PATIENCE;
  for (let all = false; !all && performance.now() < end; ) {
    surface.drawImage(letters, 0, 0);
    all = Array.from({ length: count }, (_, i) => i).every(shows);
    await new Promise(done => setTimeout(done));
  }
}
