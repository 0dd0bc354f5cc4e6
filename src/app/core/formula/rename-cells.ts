/** A quoted text, or a name with the sheet that it belongs to: in single quotes, as it is, or none. */
const NAME =
  /"(?:[^"]|"")*"|((?:'[^']*'|[a-z_\u00c0-\uffff][\w.\u00c0-\uffff]*)!)?([a-z_\u00c0-\uffff][\w.\u00c0-\uffff]*)/gi;

/** Formula text whose references name other cells, where `rename` gives one. It gets no sheet for a cell of the own. */
export function renameCells(
  formula: string,
  rename: (cell: string, sheet: string | undefined) => string | undefined,
): string {
  return formula.replace(NAME, (text: string, prefix: string | undefined, cell: string | undefined) => {
    const sheet = prefix?.slice(0, -1).replace(/^'(.*)'$/, '$1');
    const name = cell === undefined ? undefined : rename(cell, sheet);
    return name === undefined ? text : (prefix ?? '') + name;
  });
}
