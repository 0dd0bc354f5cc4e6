/*
 * Draws a shape's picture into the frame that pictureFrame gives, cropped, recoloured and made
 * transparent as its image says. The picture's data comes from the document's assets by name, and
 * a grey box takes its place when there is no usable data. The clip and the filter stand in the
 * same group as the image, not in the shared defs, and are found through ids made by defId.
 */
import type { VNode } from 'preact';
import type { ImageSpec } from '../core/types/index.ts';
import { PPI } from '../core/view/units.ts';
import { pictureFrame } from './picture-frame.ts';
import { round5 } from './round.ts';
import { sentPicture } from './sent-picture.ts';
import { defId, type ShapePaint } from './shape-paint.ts';

/**
 * Four rows of five numbers, for red, green, blue and alpha; the last row leaves alpha as it is.
 */
const SEPIA = '0.393 0.769 0.189 0 0 0.349 0.686 0.168 0 0 0.272 0.534 0.131 0 0 0 0 0 1 0';

/** The picture of a shape in its frame; a grey box while the drawing lacks the picture itself. */
export function drawPicture(paint: Pick<ShapePaint, 'ctx' | 'shape'>): VNode | null {
  const { ctx, shape } = paint;
  const { image } = shape;
  if (!image) return null;
  const { crop = { l: 0, t: 0, r: 0, b: 0 }, box, round } = image;
  const frame = pictureFrame(shape);
  // With hasOwn, a name such as "constructor" finds no inherited member in place of an asset.
  const asset = Object.hasOwn(ctx.doc.assets, image.asset) ? ctx.doc.assets[image.asset] : undefined;
  if (!asset || !/^data:/i.test(asset.data)) {
    const place = { x: round5(frame.x), y: round5(frame.y), width: round5(frame.w), height: round5(frame.h) };
    return <rect key="img" {...place} fill="#eeeeee" stroke="#999999" stroke-width={round5(1 / 72)} />;
  }

  const isDrawn = /svg/i.test(asset.mime);
  // Pictures of lines may count in pixels of what they stand in: on the page that would be inches.
  const pixels = isDrawn ? PPI : 1;
  // The scale on the image undoes this factor. The clip is measured in the image's own
  // coordinates, so it needs the same factor.
  const units = (inches: number) => round5(inches * pixels);
  // The size of the whole picture, of which the uncropped part fills the frame: a frame 2 wide
  // with 0.25 cropped left and right gives 2 / 0.5 = 4, and the image starts 1 to the left of the
  // frame. When the crops add up to 1, the divisor 0 becomes 1.
  const width = frame.w / (1 - (crop.l || 0) - (crop.r || 0) || 1);
  const height = frame.h / (1 - (crop.t || 0) - (crop.b || 0) || 1);
  const filter = colorFilter(image, defId(paint, '-imf'));
  // The image is laid out uncropped, so without a clip its cropped margins would show around the
  // frame.
  const clipId = image.crop || round ? defId(paint, '-imc') : undefined;
  return (
    <g key="img">
      {clipId && (
        <clipPath id={clipId}>
          {round ? (
            <ellipse
              cx={units(frame.x + frame.w / 2)}
              cy={units(frame.y + frame.h / 2)}
              rx={units(frame.w / 2)}
              ry={units(frame.h / 2)}
            />
          ) : (
            <rect x={units(frame.x)} y={units(frame.y)} width={units(frame.w)} height={units(frame.h)} />
          )}
        </clipPath>
      )}
      {filter}
      <image
        href={ctx.pictureAddress?.(asset) ?? sentPicture(asset)}
        x={units(frame.x - (crop.l || 0) * width)}
        y={units(frame.y - (crop.t || 0) * height)}
        width={units(width)}
        height={units(height)}
        transform={pixels > 1 ? `scale(${1 / pixels})` : undefined}
        preserveAspectRatio={box ? 'xMidYMid slice' : 'none'}
        clip-path={clipId && `url(#${clipId})`}
        opacity={image.transparency ? round5(1 - image.transparency) : undefined}
        filter={filter ? `url(#${defId(paint, '-imf')})` : undefined}
        // The page is white even in a dark window: pictures with colours for both are to show those for white.
        style={isDrawn ? 'color-scheme:light' : undefined}
      />
    </g>
  );
}

function colorFilter({ brightness = 0, contrast = 0, recolor }: ImageSpec, id: string): VNode | null {
  if (!brightness && !contrast && !recolor) return null;
  const slope = round5(1 + contrast);
  // Contrast turns about the middle grey: 0.5 gives slope 1.5 and intercept -0.25, so 0.5 stays
  // 0.5. Brightness then shifts all three channels alike.
  const intercept = round5(brightness + (1 - slope) / 2);
  return (
    <filter id={id} color-interpolation-filters="sRGB">
      {recolor === 'gray' && <feColorMatrix type="saturate" values="0" />}
      {recolor === 'sepia' && <feColorMatrix type="matrix" values={SEPIA} />}
      <feComponentTransfer>
        <feFuncR type="linear" slope={slope} intercept={intercept} />
        <feFuncG type="linear" slope={slope} intercept={intercept} />
        <feFuncB type="linear" slope={slope} intercept={intercept} />
      </feComponentTransfer>
    </filter>
  );
}
