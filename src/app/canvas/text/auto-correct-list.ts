/** What is typed, and what it is replaced with. */
export type Replacement = readonly [typed: string, replacement: string];

/** The replacements of a user who has made no list of their own. */
export const AUTOCORRECT_LIST: readonly Replacement[] = [
  ['(c)', '©'],
  ['(r)', '®'],
  ['(tm)', '™'],
  ['...', '…'],
  ['->', '→'],
  ['<-', '←'],
  ['=>', '⇒'],
  ['<=>', '⇔'],
  ['--', '–'],
  ['+-', '±'],
  ['1/2', '½'],
  ['1/4', '¼'],
  ['3/4', '¾'],
  [':)', '☺'],
  ['teh', 'the'],
  ['adn', 'and'],
  ['recieve', 'receive'],
  ['seperate', 'separate'],
  ['occured', 'occurred'],
  ['untill', 'until'],
  ['wich', 'which'],
  ['becuase', 'because'],
  ['definately', 'definitely'],
  ['accomodate', 'accommodate'],
  ['thier', 'their'],
  ['alot', 'a lot'],
  ['doesnt', "doesn't"],
  ['dont', "don't"],
  ['cant', "can't"],
  ['wont', "won't"],
  ['im', "I'm"],
  ['i', 'I'],
];

const ENGLISH = new Set(AUTOCORRECT_LIST.filter(([typed]) => /^[a-z]/.test(typed)).map(String));

/** What of a list holds in a language: the built-in words are English, and "im" is no mistake in German. */
export const replacementsIn = (language: string, list: readonly Replacement[]): readonly Replacement[] =>
  /^en\b/i.test(language) ? list : list.filter(entry => !ENGLISH.has(String(entry)));
