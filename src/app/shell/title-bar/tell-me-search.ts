import { C, enabled } from '../../ui/commands.ts';

const SAME =
  'zoom delete page theme layer group line text font bold align size rotate flip print save open comment container ' +
  'swimlane org layout grid ruler guide';

/** What typed words are replaced by before the search; two words are then looked for as one phrase. */
const TELL_ME_SYNONYMS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(SAME.split(' ').map(word => [word, word])),
  arrow: 'connector',
  link: 'hyperlink',
  box: 'rectangle',
  color: 'fill',
  colour: 'fill',
  pdf: 'export pdf',
  picture: 'insert picture',
  image: 'insert picture',
  photo: 'insert picture',
  remove: 'delete',
  spell: 'spelling',
  data: 'shape data',
  lane: 'swimlane',
};

/** Phrases of the synonyms that stand in no label. */
const PHRASES: Readonly<Record<string, string>> = { exportPdf: 'export pdf', insertPicture: 'insert picture' };

function score(id: string, words: readonly string[]): number {
  const { label = '', search = '', tip = '' } = C[id]!;
  const name = label.toLowerCase();
  const all = [name, search, PHRASES[id] ?? '', tip, id].join(' ').toLowerCase();
  // Words by which a command is to be found count as much as its name.
  let sum = search.toLowerCase().includes(words.join(' ')) ? 4 : 0;
  for (const word of words) {
    if (name.startsWith(word)) sum += 4;
    else if (name.includes(word)) sum += 3;
    else if (all.includes(word)) sum += 1;
    else return 0;
  }
  return sum;
}

/** Ids of at most eight commands that can run now and fit the words, the best first. */
export function tellMeSearch(text: string): string[] {
  const typed = text.toLowerCase().split(/\s+/).filter(Boolean);
  const found = commandsFor(
    typed.map(word => (Object.hasOwn(TELL_ME_SYNONYMS, word) ? TELL_ME_SYNONYMS[word]! : word)),
  );
  if (typed.length === 1 && found.length > 0) return found;
  // Words that belong together mean themselves: a "text box" is no text with a rectangle.
  return [...new Set([...commandsFor(typed), ...found])].slice(0, 8);
}

/** Whether a command only switches the pane that another one of the same name shows. */
export const isDouble = (id: string): boolean =>
  id.startsWith('pane.') && Object.keys(C).some(other => other !== id && C[other]!.label === C[id]!.label);

/** Of commands that fit as well the one comes first that is called just so: "paste" is no "Paste Data". */
function commandsFor(words: readonly string[]): string[] {
  const whole = words.join(' ');
  const isNamed = (id: string) => C[id]!.label?.toLowerCase().replace('...', '') === whole;
  return Object.keys(C)
    .map(id => ({ id, score: score(id, words) }))
    .filter(({ id, score }) => score > 0 && C[id]!.needs !== 'argument' && enabled(id) && !isDouble(id))
    .sort((a, b) => b.score - a.score || Number(isNamed(b.id)) - Number(isNamed(a.id)))
    .slice(0, 8)
    .map(found => found.id);
}
