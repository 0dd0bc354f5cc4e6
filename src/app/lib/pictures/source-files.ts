/** Where pictures came from, by what tells them apart well enough: whoever looks there compares the content. */
const paths = new Map<string, string>();

const keyOf = (address: string) => `${address.length} ${address.slice(-64)}`;

/** A file on the disk holds just the bytes of this data address. */
export const noteSource = (address: string, path: string): void => void paths.set(keyOf(address), path);

/** The file that held a picture when it was inserted. */
export const sourceOf = (address: string): string | undefined => paths.get(keyOf(address));
