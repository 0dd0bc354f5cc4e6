/**
 * Turns a caught value into a sentence for the user. Messages of the engine are matched by pattern
 * first, then a system code at the start of the message is looked up. What neither knows is passed
 * on in its own words.
 */
const NOT_ALLOWED = "You don't have the rights for this, or another program has the file open.";
const IN_USE = 'Another program is using the file.';
const FULL = 'There is no room left on the disk.';
/**
 * Shared by the codes for missing devices, hosts that are down, timeouts and stale handles.
 */
const NO_ANSWER = "The place where the file is kept doesn't answer.";

/** What the system's names for failures with files mean. */
const MEANINGS: Readonly<Record<string, string>> = {
  ENOENT: "The file or folder isn't there. It may have been moved, renamed or deleted.",
  EPERM: NOT_ALLOWED,
  EACCES: NOT_ALLOWED,
  EBUSY: IN_USE,
  ETXTBSY: IN_USE,
  ENOSPC: FULL,
  EDQUOT: FULL,
  EFBIG: 'The file is larger than the disk can hold.',
  EROFS: "The disk can't be written to.",
  EISDIR: 'This is a folder and not a file.',
  ENOTDIR: 'A part of the path is a file and not a folder.',
  ENAMETOOLONG: 'The name is too long.',
  ELOOP: 'A link leads back to itself.',
  EIO: 'The disk failed.',
  ENXIO: NO_ANSWER,
  ENODEV: NO_ANSWER,
  ETIMEDOUT: NO_ANSWER,
  EHOSTDOWN: NO_ANSWER,
  ESTALE: NO_ANSWER,
};

/** What errors of the engine mean, which are written for programmers. */
const OF_THE_ENGINE: readonly (readonly [error: RegExp, meaning: string])[] = [
  [/^(?:Maximum call stack|too much recursion)/, 'Something in it is nested too deeply.'],
  [
    /^(?:Invalid (?:string|array|typed array) length|Array buffer allocation failed)/,
    'It is too large for the memory.',
  ],
  [
    /^Cannot (?:read|set) propert|^Cannot (?:convert|destructure|access|use) |^Invalid array buffer|\bis not (?:a function|iterable|a constructor|defined)\b/,
    "Something in it isn't as it should be.",
  ],
  [/^Failed to fetch/, "The address can't be reached."],
];

/** What a caught error says, for the user to read. */
export function reasonOf(error: unknown): string {
  // Anything can be thrown, so a value that is no Error is turned into text.
  const message = error instanceof Error ? error.message : String(error);
  // Only real errors are compared with the engine's phrases; a thrown string is taken as it is
  // here. The first pattern that fits wins.
  const ofEngine = error instanceof Error && OF_THE_ENGINE.find(([known]) => known.test(message));
  if (ofEngine) return ofEngine[1];
  // Node begins such messages with the code and a colon: "EISDIR: illegal operation" gives EISDIR.
  // A code further inside the text doesn't count.
  const code = /^(E[A-Z]+): /.exec(message)?.[1];
  return code && Object.hasOwn(MEANINGS, code) ? MEANINGS[code]! : message;
}
