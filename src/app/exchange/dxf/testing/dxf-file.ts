/** An entity, table entry or header variable: its name, then codes and values in turn. */
export type Record = readonly [name: string, ...groups: (string | number)[]];

interface Parts {
  header?: readonly Record[];
  tables?: readonly Record[];
  /** The entities of blocks by their names; the base point is the origin. */
  blocks?: { readonly [name: string]: readonly Record[] };
}

/** The text of a DXF file. */
export function dxfFile(entities: readonly Record[], { header = [], tables = [], blocks = {} }: Parts = {}): string {
  const groups = (code: number, records: readonly Record[]) =>
    records.flatMap(([name, ...rest]) => [code, name, ...rest]);
  const section = (name: string, content: readonly (string | number)[]) => [
    ...[0, 'SECTION', 2, name],
    ...content,
    ...[0, 'ENDSEC'],
  ];
  const lines = [
    ...section('HEADER', groups(9, header)),
    ...section('TABLES', groups(0, tables)),
    ...section(
      'BLOCKS',
      Object.entries(blocks).flatMap(([name, content]) =>
        groups(0, [['BLOCK', 2, name, 10, 0, 20, 0], ...content, ['ENDBLK']]),
      ),
    ),
    ...section('ENTITIES', groups(0, entities)),
    ...[0, 'EOF'],
  ];
  return `${lines.join('\r\n')}\r\n`;
}
