import { parsePath, pathBounds } from '../../core/geometry/path.ts';
import type { Asset } from '../../core/types/index.ts';
import { bytesToDataUrl, dataUrlToBytes } from '../../lib/data-url.ts';
import { bytesOfText, textOfBytes } from '../../lib/zip.ts';
import { hatchLines } from '../../render/hatch-lines.ts';
import type { PatternTile } from '../../render/pattern-tiles.ts';
import { sentPicture } from '../../render/sent-picture.ts';

const printed = new WeakMap<Asset, string>();

/**
 * The data address of a stored picture for print. Browsers print each area with a pattern as a coarse picture of the whole
 * page, which takes minutes for the hatches of a plan; so those of CAD drawings become lines.
 */
export function printedPicture(asset: Asset): string {
  let address = printed.get(asset);
  if (address === undefined) {
    const content = asset.mime === 'image/svg+xml' ? dataUrlToBytes(asset.data) : null;
    const svg = content && textOfBytes(content.bytes);
    address = svg?.includes('<pattern id="hp0"')
      ? bytesToDataUrl(bytesOfText(hatchesAsLines(svg)), asset.mime)
      : sentPicture(asset);
    printed.set(asset, address);
  }
  return address;
}

interface Hatch {
  tile: PatternTile;
  scale: number;
  color: string;
}

/** The picture that `dxfSvg` makes of a drawing, with lines that are cut off at the areas in place of its patterns. */
export function hatchesAsLines(svg: string): string {
  const hatches = new Map<string, Hatch>();
  for (const [, id, size, scale, content] of svg.matchAll(
    /<pattern id="(\w+)" width="([\d.]+)"[^>]* patternTransform="scale\(([^,]+),[^)]*\)">(.*?)<\/pattern>/g,
  )) {
    const body = Array.from(
      content!.matchAll(/ d="([^"]*)" fill="([^"]*)"(?: [^>]*stroke-width="([^"]*)")?/g),
      found => ({
        d: found[1]!,
        ...(found[2] === 'none' ? { w: Number(found[3]) } : { fill: true }),
      }),
    );
    const color = /#\w+/.exec(content!)?.[0] ?? '#000000';
    hatches.set(id!, { tile: { size: Number(size), body }, scale: Number(scale), color });
  }
  let count = 0;
  return svg.replace(
    /<path fill="url\(#(\w+)\)" fill-rule="evenodd" d="([^"]*)"\/>/g,
    (path, id: string, d: string) => {
      const hatch = hatches.get(id);
      const bounds = hatch && pathBounds(parsePath(d));
      if (!bounds) return path;
      const { tile, scale, color } = hatch;
      const { x, y, w, h } = bounds;
      const area = { x: x / scale, y: -(y + h) / scale, w: w / scale, h: h / scale };
      const lines = hatchLines(tile, area).map(
        ({ d, w, dashes }) =>
          `<path d="${d}" stroke-width="${w}"${dashes ? ` stroke-dasharray="${dashes.join(' ')}"` : ''}/>`,
      );
      const clip = `hc${count++}`;
      return (
        `<clipPath id="${clip}"><path clip-rule="evenodd" d="${d}"/></clipPath><g clip-path="url(#${clip})">` +
        `<g transform="scale(${scale},-${scale})" fill="none" stroke="${color}" stroke-linecap="butt">${lines.join('')}</g></g>`
      );
    },
  );
}
