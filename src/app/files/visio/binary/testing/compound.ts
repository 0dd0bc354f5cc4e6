/** Writes a compound file whose streams stand below the root, as small test files need it. */
export function compoundFile(streams: Record<string, Uint8Array>, sectorSize: 512 | 4096 = 512): Uint8Array {
  const sectors: Uint8Array[] = [];
  const fat: number[] = [];
  const END = 0xfffffffe;
  const FREE = 0xffffffff;
  // Cuts bytes into zero-padded sectors, links them in `fat` and gives the number of the first, or
  // END for no bytes. Both lists grow together, so `fat[i]` belongs to `sectors[i]`. After the
  // push, `sectors.length` is already the next sector's number: a first call with 1000 bytes at
  // 512 gives the links 1 and END.
  const add = (bytes: Uint8Array): number => {
    if (!bytes.length) return END;
    const start = sectors.length;
    for (let at = 0; at < bytes.length; at += sectorSize) {
      const sector = new Uint8Array(sectorSize);
      sector.set(bytes.subarray(at, at + sectorSize));
      sectors.push(sector);
      fat.push(at + sectorSize < bytes.length ? sectors.length : END);
    }
    return start;
  };

  // Streams below 4096 bytes share one stream of 64-byte pieces, chained by `miniLinks`; the limit
  // has to agree with the one written at offset 56. 100 bytes take two pieces and are padded to
  // 128.
  const mini: number[] = [];
  const miniLinks: number[] = [];
  const entries = Object.entries(streams).map(([name, bytes]) => {
    if (bytes.length >= 4096) return { name, size: bytes.length, start: add(bytes) };
    const start = miniLinks.length;
    const count = Math.ceil(bytes.length / 64);
    for (let i = 0; i < count; i++) miniLinks.push(i + 1 < count ? start + i + 1 : END);
    mini.push(...bytes, ...new Array(64 * count - bytes.length).fill(0));
    return { name, size: bytes.length, start };
  });

  const directory = new DataView(new ArrayBuffer(128 * (entries.length + 1)));
  // The root's start and size describe the shared small streams, so it is added after the map
  // above has filled `mini`.
  const root = { name: 'Root Entry', size: mini.length, start: add(new Uint8Array(mini)) };
  for (const [i, { name, size, start }] of [root, ...entries].entries()) {
    const at = 128 * i;
    for (let k = 0; k < name.length; k++) directory.setUint16(at + 2 * k, name.charCodeAt(k), true);
    directory.setUint16(at + 64, 2 * name.length + 2, true);
    directory.setUint8(at + 66, i ? 2 : 5);
    directory.setUint32(at + 68, FREE, true);
    directory.setUint32(at + 72, i && i < entries.length ? i + 1 : FREE, true);
    directory.setUint32(at + 76, i ? FREE : 1, true);
    directory.setUint32(at + 116, start, true);
    directory.setUint32(at + 120, size, true);
  }
  const directoryStart = add(new Uint8Array(directory.buffer));
  const miniFatBytes = new Uint8Array(new Uint32Array(miniLinks).buffer);
  const miniFatStart = add(miniFatBytes);

  const perSector = sectorSize / 4;
  let fatCount = 1;
  // The table also lists its own sectors: at 512 bytes a table sector has 128 entries, so 128
  // other sectors need a count of 2.
  while (fatCount * perSector < sectors.length + fatCount) fatCount++;
  const fatStart = sectors.length;
  const links = new Uint32Array(fatCount * perSector).fill(FREE);
  // Copied before the last `add`, whose links go into `fat` alone, so the table's sectors keep
  // their own mark.
  links.set(fat);
  links.fill(0xfffffffd, fatStart, fatStart + fatCount);
  add(new Uint8Array(links.buffer));

  // The header fills a whole sector, so sector 0 begins at `sectorSize`.
  const file = new Uint8Array(sectorSize * (sectors.length + 1));
  const head = new DataView(file.buffer);
  file.set([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  head.setUint16(30, Math.log2(sectorSize), true);
  head.setUint16(32, 6, true);
  head.setUint32(44, fatCount, true);
  head.setUint32(48, directoryStart, true);
  head.setUint32(56, 4096, true);
  head.setUint32(60, miniFatStart, true);
  head.setUint32(64, Math.ceil(miniFatBytes.length / sectorSize), true);
  head.setUint32(68, END, true);
  for (let i = 0; i < 109; i++) head.setUint32(76 + 4 * i, i < fatCount ? fatStart + i : FREE, true);
  for (const [i, sector] of sectors.entries()) file.set(sector, sectorSize * (i + 1));
  return file;
}
