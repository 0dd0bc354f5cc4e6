/** Bytes of a name, so that an ending has room: disks take 255. */
const LONGEST = 200;

/** A title as the name of a file: what no system's names may hold becomes a line, and what is too long for a disk is cut. */
export function asFileName(title: string): string {
  let [name, bytes] = ['', 0];
  for (const letter of title.replace(/[\\/:*?"<>|]/g, '_')) {
    bytes += new TextEncoder().encode(letter).length;
    if (bytes > LONGEST) return name.trimEnd();
    name += letter;
  }
  return name;
}

/** A path's last part. */
export const base = (path: string): string => path.replace(/^.*[\\/]/s, '');

/** The folder of a path, without the slash behind it; either kind of slash parts them. */
export const folderOf = (path: string): string => path.replace(/[\\/]?[^\\/]*$/, '');

/** A path's extension in lower case, without the dot; empty when it has none. */
export const extOf = (path: string): string => /\.([^./\\]*)$/.exec(path)?.[1]?.toLowerCase() ?? '';

/** A file name without its extension; what stands behind a dot in "Plan 1.2 new" is none. */
export const stemOf = (name: string): string => name.replace(/(?<=.)\.\w{1,9}$/s, '');
