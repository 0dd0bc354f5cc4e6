/** A quoted text, or the sheet that a reference names: in single quotes or as it is. */
const SHEET = /"(?:[^"]|"")*"|(?:'([^']*)'|([a-z_\u00c0-\uffff][\w.\u00c0-\uffff]*))!/gi;

/** Formula text whose references name other sheets, where `rename` gives one. */
export function renameSheets(formula: string, rename: (sheet: string) => string | undefined): string {
  return formula.replace(SHEET, (text: string, quoted?: string, plain?: string) => {
    const sheet = quoted ?? plain;
    const name = sheet === undefined ? undefined : rename(sheet);
    return name === undefined ? text : `${name}!`;
  });
}
