import type { Asset, Doc, ImageSpec, Page, Shape } from '../../../core/types/index.ts';
import { dataUrlToBytes } from '../../../lib/data-url.ts';
import { photoTurn } from '../../../lib/pictures/photo-turn.ts';
import { withoutTraces } from '../../../lib/pictures/without-traces.ts';
import { LARGEST_PICTURE, svgToImage } from '../../../render/picture-file.ts';
import { drawPicture } from '../../../render/shape-picture.tsx';
import { svgText } from '../../../render/svg-text.ts';

/** Pixels per inch of pictures that are drawn anew: twice as fine as they are shown. */
const RESOLUTION = 192;

/** The extensions of pictures that every program shows, by their type. */
const EXTENSIONS: Record<string, string> = {
  'image/png': 'png',
  'image/jpeg': 'jpeg',
  'image/gif': 'gif',
  'image/bmp': 'bmp',
  'image/emf': 'emf',
  'image/wmf': 'wmf',
};

const DXF = 'application/dxf';

export interface MediaPart {
  /** Without its folder. */
  name: string;
  mime: string;
  bytes: Uint8Array<ArrayBuffer>;
}

/** What the file shows of a shape's picture. */
export interface WrittenPicture {
  shown: MediaPart;
  /** The picture itself, when another form of it is shown. */
  original?: MediaPart;
  /** The CAD drawing that it was made from. */
  source?: MediaPart;
  /** It is shown as it looks in its frame: cut, coloured and clipped. */
  drawn: boolean;
}

/** Whether the picture fills its shape, and no more is done to it than cutting its sides. */
const isPlain = ({ box, round, brightness, contrast, recolor, transparency }: ImageSpec): boolean =>
  !(box || round || brightness || contrast || recolor || transparency);

const NO_CROP = { l: 0, t: 0, r: 0, b: 0 };

/** The pictures of a file, each stored once and decoded once however many shapes show it. */
export class Pictures {
  readonly parts: MediaPart[] = [];
  private readonly originals = new Map<string, MediaPart | undefined>();
  private readonly redrawn = new Map<string, MediaPart | undefined>();
  private readonly sources = new Map<string, MediaPart | undefined>();
  private readonly written = new Map<Shape, WrittenPicture>();

  constructor(private readonly doc: Doc) {}

  of(shape: Shape): WrittenPicture | undefined {
    return this.written.get(shape);
  }

  /** Makes the pictures of the pages' shapes ready; what can't be drawn anew is stored as it is. */
  async prepare(pages: readonly Page[]): Promise<void> {
    const shapes = pages.flatMap(page => Object.values(page.shapes).filter(({ image }) => image));
    const widest = new Map<string, { w: number; h: number }>();
    for (const { image, w, h } of shapes) {
      const { l, t, r, b } = { ...NO_CROP, ...image!.crop };
      const size = { w: w / (1 - l - r || 1), h: h / (1 - t - b || 1) };
      if (size.w > (widest.get(image!.asset)?.w ?? 0)) widest.set(image!.asset, size);
    }
    for (const shape of shapes) {
      const { asset: id } = shape.image!;
      const asset = Object.hasOwn(this.doc.assets, id) ? this.doc.assets[id] : undefined;
      if (!asset) continue;
      const plain = isPlain(shape.image!);
      if (plain && this.isShownByAll(asset)) {
        const shown = this.original(id, asset);
        if (shown) this.written.set(shape, { shown, drawn: false });
        continue;
      }
      const { w, h } = plain ? widest.get(id)! : shape;
      const spec = plain ? { asset: id } : shape.image!;
      const drawn = await this.draw({ ...shape, w, h, image: spec });
      const original = this.original(id, asset);
      const source = this.source(id, asset);
      const kept = source && { source };
      if (drawn && original) this.written.set(shape, { shown: drawn, original, ...kept, drawn: !plain });
      else if (original) this.written.set(shape, { shown: original, ...kept, drawn: false });
    }
  }

  private isShownByAll({ data, source }: Asset): boolean {
    const mime = /^data:([^;,]*)/i.exec(metafile(source) ?? data)?.[1]?.toLowerCase();
    return mime !== undefined && Object.hasOwn(EXTENSIONS, mime) && !(mime === 'image/jpeg' && isTurned(data));
  }

  private original(id: string, asset: Asset): MediaPart | undefined {
    if (!this.originals.has(id)) {
      const decoded = dataUrlToBytes(metafile(asset.source) ?? asset.data);
      const bytes = decoded && withoutTraces(decoded.bytes);
      this.originals.set(id, bytes ? this.store(decoded.mime.toLowerCase(), bytes) : undefined);
    }
    return this.originals.get(id);
  }

  private source(id: string, { source = '' }: Asset): MediaPart | undefined {
    if (!this.sources.has(id)) {
      const decoded = source.startsWith(`data:${DXF}`) ? dataUrlToBytes(source) : null;
      this.sources.set(id, decoded ? this.store(DXF, withoutTraces(decoded.bytes)) : undefined);
    }
    return this.sources.get(id);
  }

  private async draw(shape: Shape): Promise<MediaPart | undefined> {
    const { w, h, image } = shape;
    const key = JSON.stringify([image, w, h]);
    if (!this.redrawn.has(key)) {
      const scale = Math.min(RESOLUTION, LARGEST_PICTURE / Math.max(w, h));
      const picture = drawPicture({ ctx: { doc: this.doc, prefix: 'p-' } as never, shape });
      const svg = svgText(
        <svg xmlns="http://www.w3.org/2000/svg" width={w * scale} height={h * scale} viewBox={`0 0 ${w} ${h}`}>
          {picture}
        </svg>,
      );
      const bytes = await svgToImage(svg, w * scale, h * scale).catch(() => undefined);
      this.redrawn.set(key, bytes && this.store('image/png', bytes));
    }
    return this.redrawn.get(key);
  }

  private store(mime: string, bytes: Uint8Array<ArrayBuffer>): MediaPart {
    const [, subtype = 'png'] = /^image\/(\w+)/.exec(mime) ?? [];
    const extension = mime === DXF ? 'dxf' : (EXTENSIONS[mime] ?? subtype);
    const part = { name: `image${this.parts.length + 1}.${extension}`, mime, bytes };
    this.parts.push(part);
    return part;
  }
}

/** Letters of a photo's address that hold what the camera says of it. */
const BEGINNING = 1 << 17;

/** Whether a photo is only upright in programs that ask how the camera was held. */
function isTurned(data: string): boolean {
  try {
    return photoTurn(dataUrlToBytes(data.slice(0, data.indexOf(',') + 1 + BEGINNING))!.bytes) > 1;
  } catch {
    return false;
  }
}

/** The metafile that a picture was made from. */
const metafile = (source: string | undefined) => (/^data:image\/[ew]mf/i.test(source ?? '') ? source : undefined);
