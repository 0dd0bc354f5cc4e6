/*
 * Feeds metafileToSvg with two fixtures and with small metafiles built in memory, and checks the
 * SVG text that comes back. emf and wmf take short lists of records and add the headers, the
 * record sizes and the end record; elements and attribute then pick tags and values out of the SVG
 * by regular expression. Values in a record list stand in the order of the format's fields, so one
 * value more or less moves all later offsets. The last two tests check where dibToBmp says the
 * pixels begin, and what happens with damaged copies of the fixtures.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { dibToBmp } from './bitmap.ts';
import { metafileToSvg } from './metafile.ts';

const fixture = (name: string) => new Uint8Array(readFileSync(new URL(`fixtures/${name}`, import.meta.url)));

/** Joins values of 32 bits (numbers) and bytes as they are. */
function pack(values: (number | Uint8Array)[]): Uint8Array {
  // Int32Array wraps what doesn't fit, so values from 0x80000000 on keep their 32 bits, and -1
  // becomes four bytes of 0xff.
  const parts = values.map(value =>
    typeof value === 'number' ? new Uint8Array(new Int32Array([value]).buffer) : value,
  );
  const all = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}

type EmfRecord = [type: number, ...values: (number | Uint8Array)[]];

/** An enhanced metafile of a header and records given by type and 32-bit values. */
function emf(records: EmfRecord[], bounds = [0, 0, 99, 49], frame = [0, 0, 0, 0]): Uint8Array {
  // These are 88 bytes: 10 values put the signature at 40, and 7 zeros after it put the device
  // size at 72. 1000 pixels over 100 millimetres make 10 pixels a millimetre, the scale behind the
  // sizes expected below.
  const header = pack([1, 88, ...bounds, ...frame, 0x464d4520, ...new Array(7).fill(0), 1000, 500, 100, 50]);
  const body = records.map(([type, ...values]) => {
    const data = pack(values);
    return pack([type, data.length + 8, data]);
  });
  return pack([header, ...body, 14, 20, 0, 0, 20]);
}

type WmfRecord = [name: number, ...words: number[]];

function wmf(records: WmfRecord[], placeable?: number[]): Uint8Array {
  const words = (values: number[]) => new Uint8Array(new Uint16Array(values).buffer);
  const head = placeable ? [0xcdd7, 0x9ac6, 0, ...placeable, 96, 0, 0, 0] : [];
  // Sizes count words of 16 bits: two for the size itself, one for the name, and the rest.
  const body = records.flatMap(([name, ...rest]) => [rest.length + 3, 0, name, ...rest]);
  return words([...head, 1, 9, 0x300, 0, 0, 0, 0, 0, 0, ...body, 3, 0, 0]);
}

/**
 * Gives opening tags only and needs a blank after the name, so a tag without attributes isn't
 * found. No SVG at all gives an empty list.
 */
const elements = (svg: string | null, tag: string) => svg?.match(new RegExp(`<${tag} [^>]*>`, 'g')) ?? [];
/**
 * The blank before the name keeps width from matching in stroke-width; a missing tag or attribute
 * gives undefined.
 */
const attribute = (element: string | undefined, name: string) => element?.match(new RegExp(` ${name}="([^"]*)"`))?.[1];

describe('files of another program', () => {
  it.each([
    ['drawing.emf', '3.15in', '2.087in'],
    ['drawing.wmf', '3.124in', '2.083in'],
  ])('%s has its real size', (name, width, height) => {
    const [svg] = elements(metafileToSvg(fixture(name)), 'svg');
    expect([attribute(svg, 'width'), attribute(svg, 'height')]).toEqual([width, height]);
  });

  it.each(['drawing.emf', 'drawing.wmf'])('%s keeps its shapes, texts and picture', name => {
    const svg = metafileToSvg(fixture(name))!;
    expect(elements(svg, 'path')).toHaveLength(4);
    expect(elements(svg, 'path')[0]).toMatch(/d="M125 125L1125 125L1125 750L125 750.*fill="#ffcc00" stroke="#003366"/);
    expect(svg.replace(/<\/?tspan[^>]*>/g, '').match(/>[^<>]+<\/text>/g)).toEqual([
      '>Flow &amp; Chart</text>',
      '>Turned</text>',
      '>right side</text>',
    ]);
    expect(elements(svg, 'text')[1]).toMatch(/rotate\(-30 1375 2125\).*font-weight="bold".*fill="#cc0066"/);
    expect(elements(svg, 'image')[0]).toMatch(/x="2500" y="1750" width="1000" height="500"/);
  });
});

describe('enhanced metafiles', () => {
  it('take their size from the bounds, or else from the frame', () => {
    // A tenth of a millimetre is a pixel.
    expect(metafileToSvg(emf([]))).toContain('viewBox="0 0 100 50" width="0.394in" height="0.197in"');
    // 10 pixels in a millimetre, the frame in hundredths of one.
    expect(metafileToSvg(emf([], [0, 0, -1, -1], [0, 0, 1990, 990]))).toContain('viewBox="0 0 200 100"');
  });

  it('draw lines without a width, and those too thin to be seen, half a point wide', () => {
    const line = (style: number, width: number): EmfRecord[] => [
      [38, 1, style, width, 0, 0],
      [37, 1],
      [42, 0, 0, 9, 9],
    ];
    const svg = metafileToSvg(emf([...line(0, 0), ...line(0, 1), ...line(0, 3), ...line(5, 0)]));
    // There are 254 units in an inch.
    const widths = elements(svg, 'path').map(path => attribute(path, 'stroke-width'));
    // Half a point is 254 / 144 = 1.764 units: widths 0 and 1 are raised to it, 3 stays, and a pen
    // of style 5 has no stroke at all.
    expect(widths).toEqual(['1.764', '1.764', '3', undefined]);
    expect(svg).not.toContain('non-scaling-stroke');
  });

  it('write a path once, filled, stroked and clipped', () => {
    const svg = metafileToSvg(
      emf([
        [30, 0, 0, 50, 50],
        [27, 5, 5],
        [59],
        [54, 20, 5],
        [54, 20, 20],
        [61],
        [54, 1, 1],
        [60],
        [63, 0, 0, 99, 49],
      ]),
    );
    const drawn = elements(svg, 'path').filter(path => path.includes('clip-path'));
    expect(drawn).toHaveLength(1);
    // Closing the figure leaves the metafile's position at 20,20, while SVG goes back to the
    // figure's start at 5,5; so the next line needs a move of its own.
    expect(drawn[0]).toContain('d="M5 5L20 5L20 20ZM20 20L1 1" fill="#ffffff"');
    expect(drawn[0]).toContain('stroke="#000000"');
    expect(svg).toContain('<clipPath id="mfc1"><path d="M0 0L50 0L50 50L0 50Z"');
  });

  it('clip within a clip until the state is restored', () => {
    const box: EmfRecord = [43, 0, 0, 9, 9];
    const svg = metafileToSvg(emf([[33], [30, 0, 0, 50, 50], [30, 10, 10, 60, 60], box, [34, -1], box]));
    expect(svg).toMatch(/id="mfc2"><path d="M10 10[^>]*clip-path="url\(#mfc1\)"/);
    // The first two paths are the outlines inside the clips; the drawn boxes follow them.
    const [inner, outer] = elements(svg, 'path').slice(2);
    expect(attribute(inner, 'clip-path')).toBe('url(#mfc2)');
    expect(attribute(outer, 'clip-path')).toBeUndefined();
  });

  it('share one pattern between equal hatches', () => {
    const hatched: EmfRecord = [39, 1, 2, 0x0000ff, 5];
    const svg = metafileToSvg(emf([hatched, [37, 1], [43, 0, 0, 9, 9], [40, 1], hatched, [37, 1], [43, 9, 9, 19, 19]]));
    expect(elements(svg, 'pattern')).toHaveLength(1);
    expect(svg).toContain('stroke="#ff0000"');
    expect(svg!.match(/fill="url\(#mfp1\)"/g)).toHaveLength(2);
  });

  it('fill with patterns of two colours in those of texts', () => {
    const header = [40, 8, 8, 0x10001, 0, 32, 0, 0, 0, 0];
    const brush: EmfRecord = [93, 1, 2, 32, 40, 72, 32, ...header, 1, 2, 3, 4, 5, 6, 7, 8];
    const svg = metafileToSvg(emf([[24, 0x00d30094], [25, 0x00ffffff], brush, [37, 1], [43, 0, 0, 9, 9]]))!;
    const file = Buffer.from(/base64,([^"]+)/.exec(svg)![1]!, 'base64');
    // 62 is 14 + 40 bytes of headers and two colours of 4 bytes. Red is the lowest byte in a
    // record, so 0x00d30094 becomes 9400d3; it is the colour of texts and stands for bits of 0.
    expect([file.readUInt32LE(10), file.readUInt32LE(54), file.readUInt32LE(58)]).toEqual([62, 0x9400d3, 0xffffff]);
    expect([...file.subarray(62, 68)]).toEqual([1, 0, 0, 0, 2, 0]);
  });

  it('place text by its alignment, in the letters that were meant', () => {
    const face = new Uint8Array(64);
    const font: EmfRecord = [82, 1, -20, 0, 0, 0, 700, 0, 0, face];
    const letters = new Uint8Array(new Uint16Array([0x41, 0x26, 0x2019, 0]).buffer);
    const text: EmfRecord = [84, 0, 0, 0, 0, 1, 0, 0, 10, 30, 3, 76, 0, 0, 0, 0, 0, 0, letters];
    const [element] = metafileToSvg(emf([font, [37, 1], text]))!.match(/<text.*<\/text>/)!;
    // Alignment 0 puts the given point at the top of the letters, so the baseline comes 16.6 below
    // 30.
    expect(element).toContain('x="10" y="46.6"');
    expect(element).toContain('font-size="20" font-weight="bold"');
    expect(element).toContain('>A&amp;’</text>');
  });

  it('read text in the character set of its font, and glyphs where they are known', () => {
    const bytes = (values: number[]) =>
      Uint8Array.from({ length: 4 * Math.ceil(values.length / 4) }, (_, i) => values[i] ?? 0);
    // The character set is the byte at 35, the top one of the word at 32, hence the shift by 24.
    const font = (charset: number, name: string): EmfRecord => {
      const face = new Uint8Array(64);
      face.set(new Uint8Array(new Uint16Array([...name].map(letter => letter.charCodeAt(0))).buffer));
      return [82, 1, -20, 0, 0, 0, 400, charset << 24, 0, face];
    };
    const text = (type: number, options: number, count: number, letters: number[]): EmfRecord => [
      type,
      0,
      0,
      0,
      0,
      1,
      0,
      0,
      10,
      30,
      count,
      76,
      options,
      0,
      0,
      0,
      0,
      0,
      bytes(letters),
    ];
    const shown = (...records: EmfRecord[]) =>
      metafileToSvg(emf([records[0]!, [37, 1], records[1]!]))!.match(/>([^<]*)<\/text>/)?.[1];
    expect(shown(font(204, 'Arial'), text(83, 0, 3, [0xcf, 0xeb, 0xe0]))).toBe('Пла');
    expect(shown(font(161, 'Arial'), text(83, 0, 2, [0xe1, 0xd2]))).toBe('αÒ');
    // 0x82 and 0xa0 make one character of two bytes. The second 0xa0 and 0xfd have no letter in
    // this alphabet, alone or together, and are read as Latin one by one.
    expect(shown(font(128, 'Arial'), text(83, 0, 4, [0x82, 0xa0, 0xa0, 0xfd]))).toBe('あ\u00a0ý');
    // Glyph numbers below 98 lie 29 under their code, the others 30: 51 + 29 is P, 79 + 29 is l,
    // and 108 + 30 = 138 is ä in the Macintosh set.
    expect(shown(font(0, 'Arial'), text(84, 16, 3, [51, 0, 79, 0, 108, 0]))).toBe('Plä');
    expect(shown(font(2, 'Symbol'), text(84, 0, 3, [0x6d, 0xf0, 0xb7, 0xf0, 0x57, 0]))).toBe('μ•Ω');
    expect(shown(font(2, 'Symbol'), text(83, 0, 2, [0x61, 0xa3]))).toBe('α≤');
    expect(shown(font(0, 'Wingdings'), text(84, 16, 2, [51, 0, 79, 0]))).toBeUndefined();
  });

  it('fill the rectangle of an opaque text without letters', () => {
    const text: EmfRecord = [84, 0, 0, 0, 0, 1, 0, 0, 10, 30, 0, 0, 2, 5, 6, 15, 16, 0];
    const svg = metafileToSvg(emf([[25, 0x00ff00], text]));
    expect(svg).toContain('<path d="M5 6L15 6L15 16L5 16Z" fill="#00ff00"/>');
    expect(svg).not.toContain('<text');
  });

  it('pass over a bitmap that lies outside its record', () => {
    // The bitmap's header stands at 80 and its pixels at 120, straight after it; 8000 points past
    // the record's end.
    const image = (header: number): EmfRecord => [
      81,
      ...[0, 0, 0, 0, 3, 4, 0, 0, 1, 1, header, 40, 120, 4, 0, 0x00cc0020, 20, 10],
      ...[40, 1, 1, 0x180001, 0, 0, 0, 0, 0, 0, 0x0000ff],
    ];
    expect(elements(metafileToSvg(emf([image(80)])), 'image')[0]).toContain('x="3" y="4" width="20" height="10"');
    const broken = metafileToSvg(emf([image(8000), [43, 0, 0, 9, 9]]));
    expect(elements(broken, 'image')).toHaveLength(0);
    expect(elements(broken, 'path')).toHaveLength(1);
  });

  it('draw arcs the way round that is asked for, also where y grows upwards', () => {
    // From the right of the circle to its top: a quarter counter-clockwise, three quarters clockwise.
    const arc: EmfRecord = [45, 0, 0, 20, 20, 20, 10, 10, 0];
    const upwards: EmfRecord[] = [
      [17, 8],
      [9, 100, 100],
      [11, 100, -100],
      [12, 0, 20],
    ];
    const quarters = (records: EmfRecord[]) =>
      attribute(elements(metafileToSvg(emf(records)), 'path')[0], 'd')!.match(/C/g)!.length;
    // arcOf uses at least two curves, so a quarter gives 2, and three quarters give 3.
    expect(quarters([arc])).toBe(2);
    expect(quarters([[57, 2], arc])).toBe(3);
    // With y upwards the second point lies at the bottom, so counter-clockwise is now the long way
    // round.
    expect(quarters([...upwards, arc])).toBe(3);
  });
});

describe('WMF', () => {
  // Words of these records put y before x: 500, 1000 is a window 1000 wide and 500 high.
  const window: WmfRecord[] = [
    [0x020b, 0, 0],
    [0x020c, 500, 1000],
  ];

  it('needs a size from its own header or its window', () => {
    const box: WmfRecord = [0x041b, 10, 10, 0, 0];
    expect(metafileToSvg(wmf([box]))).toBeNull();
    expect(metafileToSvg(wmf([...window, box]))).toContain('viewBox="0 0 1000 500"');
    expect(metafileToSvg(wmf([[0x020c, 7, 7]], [0, 0, 1000, 500]))).toContain('viewBox="0 0 1000 500"');
    expect(metafileToSvg(new Uint8Array(100))).toBeNull();
  });

  it('reads characters of two bytes with the width of both', () => {
    const font: WmfRecord = [0x02fb, 20, 0, 0, 0, 400, 0, 0x8000, 0, 0, 0x7241, 0x6169, 0x006c];
    const text: WmfRecord = [0x0a32, 0, 0, 3, 0, 0xfa93, 0x0041, 10, 10, 8];
    const svg = metafileToSvg(wmf([...window, font, [0x012d, 0], text]));
    // 28 is 10 + 10 for the two bytes of the first character, plus 8 for A.
    expect(svg).toContain('textLength="28" lengthAdjust="spacingAndGlyphs">日A<');
  });

  it('puts a new object in the first free slot', () => {
    const brush = (color: number): WmfRecord => [0x02fc, 0, color, 0, 0];
    const svg = metafileToSvg(
      wmf([
        ...window,
        brush(1),
        brush(2),
        brush(3),
        [0x01f0, 1],
        brush(4),
        [0x012d, 1],
        [0x041b, 9, 9, 0, 0],
        [0x012d, 2],
        [0x041b, 9, 9, 0, 0],
      ]),
    );
    // Brushes 1 to 3 take slots 0 to 2. Deleting slot 1 leaves it to brush 4, so selecting 1 and
    // then 2 gives the colours 4 and 3.
    expect(elements(svg, 'path').map(path => attribute(path, 'fill'))).toEqual(['#040000', '#030000']);
  });

  it('stands upright when its y axis runs upwards, and its letters too', () => {
    const text: WmfRecord = [0x0521, 2, 0x9241, 100, 200];
    const svg = metafileToSvg(wmf([[0x020b, 500, 0], [0x020c, -500, 1000], [0x012e, 24], text]));
    expect(svg).toContain('viewBox="0 0 1000 500"');
    expect(svg).toContain('<g transform="translate(0 500) scale(1 -1)">');
    // The group turns the page over, which would mirror the letters, so the text is turned back
    // about its own line: 200 - 100 leaves y at 100.
    expect(svg).toMatch(/<text transform="translate\(0 200\) scale\(1 -1\)" x="200" y="100".*>A’<\/text>/);
  });
});

it('puts a file header before a bitmap, behind its palette', () => {
  const offset = (values: number[]) => new DataView(dibToBmp(pack(values)).buffer).getUint32(10, true);
  const info = (bits: number, compression: number, used: number) => [
    40,
    1,
    1,
    1 + (bits << 16),
    compression,
    0,
    0,
    0,
    used,
    0,
  ];
  expect(offset(info(24, 0, 0))).toBe(54);
  expect(offset(info(8, 0, 0))).toBe(54 + 1024);
  expect(offset(info(4, 0, 3))).toBe(54 + 12);
  expect(offset(info(16, 3, 0))).toBe(54 + 12);
  // A header of 12 bytes goes with colours of 3 bytes: 14 + 12 = 26, then 16 * 3 = 48 for 4 bits a
  // pixel.
  expect(offset([12, 0x00010001, 0x00040001])).toBe(26 + 48);
});

it('answers for damaged files, and soon', () => {
  // A fixed start gives the same damage in each run, so a failure can be repeated.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  for (const name of ['drawing.emf', 'drawing.wmf']) {
    const whole = fixture(name);
    for (let round = 0; round < 2000; round++) {
      // Odd rounds cut the file short, even ones keep its length; slice copies, so whole stays as
      // it was read.
      const bytes = whole.slice(0, round % 2 ? random(whole.length) : whole.length);
      // One to eight writes are made. For an empty array, the 1 avoids a remainder by 0, and the
      // write at 0 is ignored.
      for (let change = random(8); change >= 0; change--) bytes[random(bytes.length || 1)] = random(256);
      const svg = metafileToSvg(bytes);
      expect(svg === null || svg.endsWith('</svg>')).toBe(true);
    }
  }
});
