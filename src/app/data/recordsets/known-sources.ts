import { store } from '../../core/store/store.ts';
import { lookAt, ownFile } from '../../files/disk-file.ts';
import { base, extOf } from '../../lib/file-name.ts';
import { keepChoice, readChoice } from '../../lib/local-choices.ts';
import { DATA_FILES } from '../../lib/tables/pick-data-file.ts';
import { isRecord } from '../../lib/untrusted.ts';
import { ask } from '../../ui/message.ts';
import { isElsewhere, warningOf } from '../../ui/other-computers.ts';

/** What the user said about a file: chose it, lets the drawing read it because that names it, or doesn't. */
type Answer = 'chosen' | 'read' | 'left';

/**
 * A drawing is known by its place, and before it has one by its id, which each window gives anew. What stands in a drawing
 * doesn't prove that: somebody who sends one could write it. But another one may have come into its place.
 */
interface KnownDrawing {
  place: string;
  /** When the drawing was made, to the second. */
  made?: string | undefined;
  /** What its file was like, by which one that was moved is found again. */
  file?: string;
  answers: Record<string, Answer>;
}

const KEY = 'orvandel.drawingSources';
const MOST = 500;

const placeOf = (): string => store.filePath ?? store.doc.id;

function fileState(): string | undefined {
  const file = ownFile();
  return file && file.path === store.filePath ? `${file.size} ${file.mtime} ${file.checksum}` : undefined;
}

const isKnownDrawing = (value: unknown): value is KnownDrawing =>
  isRecord(value) && typeof value.place === 'string' && isRecord(value.answers);

function knownDrawings(): KnownDrawing[] {
  const kept = readChoice(KEY);
  return Array.isArray(kept) ? kept.filter(isKnownDrawing) : [];
}

/** Files keep no smaller parts of a time. */
const whenMade = (): string | undefined => store.doc.props.created?.slice(0, 'yyyy-mm-ddThh:mm:ss'.length);

const isSameDrawing = ({ made }: KnownDrawing): boolean => made === undefined || made === whenMade();

const answersAt = (place: string): Record<string, Answer> =>
  knownDrawings().find(known => known.place === place && isSameDrawing(known))?.answers ?? {};

const answerFor = (source: string): Answer | undefined => {
  const answers = answersAt(placeOf());
  return Object.hasOwn(answers, source) ? answers[source] : undefined;
};

/** Keeps what is known of the window's drawing; `from` is where it stood until now. */
function keep(answers: Record<string, Answer>, from?: string): void {
  const place = placeOf();
  const others = knownDrawings().filter(known => known.place !== place && known.place !== from);
  keepChoice(KEY, [{ place, made: whenMade(), file: fileState(), answers }, ...others].slice(0, MOST));
}

const note = (source: string, answer: Answer): void => keep({ ...answersAt(placeOf()), [source]: answer });

/** Keeps in mind that the user chose this file for the window's drawing. */
export const noteSource = (source: string): void => note(source, 'chosen');

let shown = { id: '', place: '', file: ownFile() };

// A drawing that is saved, also under another name, takes along what the user chose for it.
store.subscribe(() => {
  const before = shown;
  const { id } = store.doc;
  const place = placeOf();
  const file = ownFile();
  if (id === before.id && place === before.place && file === before.file) return;
  shown = { id, place, file };
  if (id !== before.id) return;
  const answers = answersAt(before.place);
  if (Object.keys(answers).length > 0) keep({ ...answersAt(place), ...answers }, before.place === id ? id : undefined);
});

/** A drawing that was moved in its disk is known again: the file is the same, and none is left in the old place. */
async function findMoved(): Promise<void> {
  const { id } = store.doc;
  const file = fileState();
  const place = placeOf();
  const drawings = knownDrawings();
  if (file === undefined || drawings.some(known => known.place === place)) return;
  for (const known of drawings.filter(known => known.file === file)) {
    if ((await lookAt(known.place)) !== null || store.doc.id !== id) continue;
    return keep(known.answers, known.place);
  }
}

async function knownAnswer(source: string): Promise<Answer | undefined> {
  if (answerFor(source) === undefined) await findMoved();
  return answerFor(source);
}

/** Whether the user chose this file for the window's drawing: then it may be opened and written for that without a question. */
export const isChosenSource = async (source: string): Promise<boolean> => (await knownAnswer(source)) === 'chosen';

/** Whether the user chose this file for the window's drawing, or lets it be read. */
export const isReadSource = async (source: string): Promise<boolean> =>
  ['chosen', 'read'].includes((await knownAnswer(source)) ?? '');

/** Whether a file may be read as a table: drawings from elsewhere can name any. */
export const isTableFile = (source: string): boolean =>
  DATA_FILES[0]!.extensions.includes(extOf(source)) || answerFor(source) === 'chosen';

const GOES_ALONG = 'What it holds comes into this drawing, and goes along when you send that to others.';

async function askFor(source: string): Promise<boolean> {
  const detail = `This drawing names the file ${source}. ${GOES_ALONG}${isElsewhere(source) ? ` ${warningOf(source)}` : ''}`;
  const { id } = store.doc;
  const isWanted = (await ask(`Read ${base(source)}?`, detail, ['Read', 'Cancel'])) === 0;
  if (store.doc.id !== id) return false;
  note(source, isWanted ? 'read' : 'left');
  return isWanted;
}

/** Whether there is something to ask about. Other computers aren't looked for before the user agrees. */
const isThere = async (source: string): Promise<boolean> => isElsewhere(source) || (await lookAt(source)) !== null;

/** Lets the user decide whether a file is read into the drawing that names it, unless that was chosen or allowed once. */
export const mayRead = async (source: string): Promise<boolean> =>
  (await isReadSource(source)) || !(await isThere(source)) || askFor(source);

/** Files that the user is being asked about. */
const asking = new Set<string>();

/**
 * The same for what the drawing reads by itself: then the user is asked once only, and not at all about files that aren't
 * there or lie on another computer.
 */
export async function mayReadQuietly(source: string): Promise<boolean> {
  if (await isReadSource(source)) return true;
  if (answerFor(source) === 'left' || isElsewhere(source) || asking.has(source)) return false;
  asking.add(source);
  try {
    return (await isThere(source)) && (await askFor(source));
  } finally {
    asking.delete(source);
  }
}
