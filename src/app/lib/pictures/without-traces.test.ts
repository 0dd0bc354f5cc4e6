/*
 * Builds tiny picture files by hand, hides the same secret text where notes can stand, and checks
 * what is left of them. Each test covers one or two formats and compares bytes, so that pixels,
 * colours and the camera's turn must survive unchanged. The helpers at the top join text and
 * numbers into bytes; the files need only be right in the parts that the cleaning reads.
 */
import { expect, test } from 'vitest';
import { bytesToDataUrl } from '../data-url.ts';
import { bytesOfText, textOfBytes } from '../zip.ts';
import { photoTurn } from './photo-turn.ts';
import { encodePng, pngChunk } from './png.ts';
import { UPRIGHT_CAMERA } from './testing/upright-camera.ts';
import { dataWithoutTraces, withoutTraces } from './without-traces.ts';

const SECRET = 'Ann 52.5N';
const latin = (bytes: Uint8Array) => String.fromCharCode(...bytes);
type Part = string | readonly number[] | Uint8Array;
const whole = (...parts: readonly Part[]) =>
  Uint8Array.from(parts.flatMap(part => (typeof part === 'string' ? [...bytesOfText(part)] : [...part])));
/**
 * The length counts its own two bytes but not the marker. Its upper byte is fixed at 0, so the
 * text must stay below 254 characters of one byte each.
 */
const segment = (marker: number, text: string) => [0xff, marker, 0, 2 + text.length, ...bytesOfText(text)];

/** What a camera writes behind the first two bytes, with more than how it was held. */
const CAMERA = whole(UPRIGHT_CAMERA.slice(0, 3), [UPRIGHT_CAMERA[3]! + SECRET.length], UPRIGHT_CAMERA.slice(4), SECRET);

test('a JPEG photo keeps its pixels, colours and how the camera was held, and nothing else', () => {
  const colors = segment(0xe2, 'ICC_PROFILE\0\x01\x01sRGB');
  // Within a scan, 0xff followed by 0 or 0xd0 is still data and must not end it. The comment
  // between the two scans has to go.
  const pixels = [
    ...segment(0xda, 'x'),
    1,
    0xff,
    0,
    2,
    0xff,
    0xd0,
    3,
    ...segment(0xfe, SECRET),
    ...segment(0xda, 'y'),
    4,
  ];
  const photo = whole(
    [0xff, 0xd8],
    segment(0xe0, 'JFIF\0\x01\x01\0\0\x01\0\x01\0\0'),
    CAMERA,
    segment(0xe1, `http://ns.adobe.com/xap/1.0/\0${SECRET}`),
    segment(0xed, SECRET),
    segment(0xe2, `MPF\0${SECRET}`),
    colors,
    pixels,
    [0xff, 0xd9],
    SECRET,
  );
  const kept = withoutTraces(photo);
  expect(latin(kept)).not.toContain('Ann');
  expect(photoTurn(kept)).toBe(6);
  expect(latin(kept)).toContain(latin(whole(colors, segment(0xda, 'x'), [1, 0xff, 0, 2, 0xff, 0xd0, 3])));
  // The second scan takes 5 + 1 bytes and the end marker 2, so these 8 also show that nothing
  // follows the end.
  expect([...kept.slice(-8)]).toEqual([...segment(0xda, 'y'), 4, 0xff, 0xd9]);
  // The very same array comes back when there is nothing to remove.
  expect(withoutTraces(kept)).toBe(kept);
});

test('PNG pictures lose their notes, also inside of a drawn picture', () => {
  const png = encodePng({ w: 1, h: 1, rgba: new Uint8Array(4) });
  // The signature of 8 bytes and the IHDR chunk of 25 end at 33, so the note stands right behind
  // them.
  const noted = whole(png.subarray(0, 33), pngChunk('tEXt', whole(`Author\0${SECRET}`)), png.subarray(33), SECRET);
  expect(withoutTraces(noted)).toEqual(png);
  expect(withoutTraces(png)).toBe(png);
  // Empty notes leave out the attribute as well, so `svg(png, '')` is exactly what must remain.
  const svg = (photo: Uint8Array, notes: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg"${notes && ' sodipodi:docname="/home/ann/a.svg"'}>${notes}<image href="${bytesToDataUrl(photo, 'image/png')}"/></svg>`;
  const address = (text: string) => bytesToDataUrl(bytesOfText(text), 'image/svg+xml');
  const kept = dataWithoutTraces(address(svg(noted, `<metadata><by>${SECRET}</by></metadata>`)));
  expect(textOfBytes(Buffer.from(kept.split(',')[1]!, 'base64'))).toBe(svg(png, ''));
});

test('a WebP photo keeps how the camera was held', () => {
  const chunk = (type: string, data: Uint8Array | number[]) =>
    whole(type, [data.length, 0, 0, 0], data, data.length & 1 ? [0] : []);
  // Skips marker, length and the `Exif` sign, 2 + 2 + 6 bytes, since this chunk begins with the
  // directory itself.
  const notes = CAMERA.subarray(10);
  const webp = whole(
    ['RIFF', 'WEBP'].join('\0\0\0\0'),
    chunk('VP8X', [0x0c, 0, 0, 0, 0, 0, 0, 0, 0, 0]),
    chunk('VP8 ', [1, 2, 3]),
    chunk('EXIF', notes),
    chunk('XMP ', bytesOfText(SECRET)),
  );
  const kept = withoutTraces(webp);
  expect(latin(kept)).not.toContain('Ann');
  // Byte 20 holds the flags of VP8X: 0x0c announces camera notes and XMP, and only 0x08 may stay.
  expect([kept[4], kept[20]]).toEqual([kept.length - 8, 0x08]);
  expect(latin(kept)).toContain(latin(chunk('EXIF', whole(UPRIGHT_CAMERA.slice(10)))));
});

test('a CAD drawing no longer says who saved it', () => {
  const dxf = (name: string) =>
    bytesOfText(`  0\r\nSECTION\r\n  9\r\n$LASTSAVEDBY\r\n  1\r\n${name}\r\n  9\r\n$TDCREATE\r\n`);
  // Spaces replace the name one for one, so the file keeps its length.
  expect(textOfBytes(withoutTraces(whole(dxf('Ann S'))))).toBe(textOfBytes(dxf('     ')));
});

test('GIF and AVIF pictures lose their notes', () => {
  const gif = whole('GIF89a', [1, 0, 1, 0, 0, 0, 0], [0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0], [0x3b]);
  const noted = whole(gif.subarray(0, 13), [0x21, 0xfe, SECRET.length], SECRET, [0], gif.subarray(13), SECRET);
  expect(withoutTraces(noted)).toEqual(gif);

  const box = (name: string, ...parts: Part[]) => {
    const content = whole(...parts);
    return whole([0, 0, 0, 8 + content.length], name, content);
  };
  const infe = (id: number, kind: string) => box('infe', [2, 0, 0, 0, 0, id, 0, 0], kind, [0]);
  const avif = (notes: string | number[]) => {
    const iloc = (at: number) =>
      box(
        'iloc',
        [0, 0, 0, 0, 0x44, 0, 0, 2],
        ...[1, 2].map(id => [0, id, 0, 0, 0, 1, 0, 0, 0, at + 4 * id, 0, 0, 0, id === 1 ? 4 : SECRET.length]),
      );
    const head = (at: number) =>
      whole(
        box('ftyp', 'avif', [0, 0, 0, 0]),
        box('meta', [0, 0, 0, 0], box('iinf', [0, 0, 0, 0, 0, 2], infe(1, 'av01'), infe(2, 'Exif')), iloc(at)),
      );
    // The length of the head doesn't depend on `at`, so it can be measured with 0 first. Item 1
    // then lies 4 + 4 bytes behind the head, just past the header of `mdat`, and item 2 follows
    // after `PIXL`.
    return whole(head(head(0).length + 4), box('mdat', 'PIXL', notes));
  };
  expect(withoutTraces(avif(SECRET))).toEqual(avif(Array(SECRET.length).fill(0)));
});
