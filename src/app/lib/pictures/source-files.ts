/** A file, with the time of its last change as the host tells it. */
interface SourceFile {
  path: string;
  mtime: number;
}

/** Where pictures came from, by what tells them apart well enough: whoever looks there compares the content. */
const sources = new Map<string, SourceFile>();

const keyOf = (address: string) => `${address.length} ${address.slice(-64)}`;

/** The picture at this data address was read from a file, which was as it is here before that. */
export const noteSource = (address: string, { path, mtime }: SourceFile): void =>
  void sources.set(keyOf(address), { path, mtime });

/** The file that held a picture when it was inserted. */
export const sourceOf = (address: string): SourceFile | undefined => sources.get(keyOf(address));
