/** A path's last part. */
export const base = (path: string): string => path.replace(/^.*[\\/]/s, '');

/** A path's extension in lower case, without the dot; empty when it has none. */
export const extOf = (path: string): string => /\.([^./\\]*)$/.exec(path)?.[1]?.toLowerCase() ?? '';

/** A file name without its extension. */
export const stemOf = (name: string): string => name.replace(/(?<=.)\.[^./\\]*$/s, '');
