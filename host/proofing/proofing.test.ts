/*
 * Tests the proofing features against real files in a temporary folder and a small local web
 * server. The server notes each address asked for and can damage what it sends, which shows what
 * was downloaded and what was refused. Later tests cover the user's own words and then the
 * thesaurus, for which a tiny WordNet database is written with correct offsets. Folder, request
 * list and damage switch are set anew before each test, so the tests don't depend on each other.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { network } from '../net.ts';
import { requestTable } from '../requests.ts';
import type { ShellWindow } from '../shell/window.ts';
import { customWords } from './custom-words.ts';
import { DICTIONARIES, type Package, WORDNET } from './dictionaries.ts';
import { packageFolder } from './package-folder.ts';
import { handleProofing } from './proofing.ts';
import { wordNet } from './wordnet.ts';

let folder: string;
// Vitest runs the returned function after the test, which removes the folder again.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'proofing-'));
  return () => rmSync(folder, { recursive: true, force: true });
});

const served: Record<string, string> = { 'index.aff': 'SET UTF-8\n', 'index.dic': '1\nWort\n' };
/**
 * The length of a text is its size in bytes only while it is plain ASCII, as the served files are.
 */
const infoOf = (files: Record<string, string>): Package => ({
  title: 'the German spelling dictionary',
  pkg: 'dictionary-de',
  version: '3.0.0',
  files: Object.fromEntries(
    Object.entries(files).map(([name, text]) => [
      name,
      { size: text.length, sha256: createHash('sha256').update(text).digest('hex') },
    ]),
  ),
});
const info = infoOf(served);

let requests: string[] = [];
let damaged = false;
/**
 * Only the last part of the path picks the file, so package addresses and mirror folders are both
 * served. Upper case keeps the length, so only the digest can tell the damage; index.aff has no
 * small letters and arrives whole even then.
 */
const server = createServer(({ url = '' }, response) => {
  requests.push(url);
  const text = served[url.split('/').at(-1)!];
  if (text === undefined) response.writeHead(404).end();
  else response.end(damaged ? text.toUpperCase() : text);
});
// Port 0 lets the system choose a free one.
beforeAll(() => new Promise<void>(done => server.listen(0, '127.0.0.1', done)));
afterAll(() => void server.close());
beforeEach(() => {
  requests = [];
  damaged = false;
});

/**
 * isTest is what lets plain http to this machine through.
 */
const { fetchBytes } = network({ onlineOff: () => false, isTest: true });
/**
 * A function, because the port is known only once the server listens. The slash at the end has to
 * be dropped before the package name is added.
 */
const place = () => `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
const open = () => packageFolder(join(folder, 'de'), info, { fetchBytes, place });

test('a dictionary is downloaded once for all who ask, and only what is missing', async () => {
  const files = open();
  expect(await files.isInstalled()).toBe(false);
  const heard: number[] = [];
  // The second call comes while the first download runs and joins it, so the server sees two
  // requests, not four.
  const results = await Promise.all([
    files.install((done, total) => heard.push(done / total)),
    files.install(() => {}),
  ]);
  expect(results).toEqual([{ ok: true }, { ok: true }]);
  expect(requests).toEqual(['/dictionary-de@3.0.0/index.aff', '/dictionary-de@3.0.0/index.dic']);
  // The files have 10 and 7 bytes, so the last progress heard is 17 of 17.
  expect([heard.at(-1), await files.isInstalled(), String(await files.read('index.dic'))]).toEqual([
    1,
    true,
    served['index.dic'],
  ]);

  rmSync(join(folder, 'de', 'index.aff'));
  expect(await files.isInstalled()).toBe(false);
  await files.install(() => {});
  // The first two requests belong to the first install. index.dic still has its size and isn't
  // fetched again.
  expect(requests.slice(2)).toEqual(['/dictionary-de@3.0.0/index.aff']);
  await files.remove();
  expect(await files.isInstalled()).toBe(false);
});

test('the environment can name folders from which dictionaries and the thesaurus come', async () => {
  vi.stubEnv('ORVANDEL_DICTS_URL', `${place()}words`);
  vi.stubEnv('ORVANDEL_THES_URL', `${place()}thesaurus/`);
  const { handle, answer } = requestTable();
  // The variables are read during this call, so they can be restored right after it.
  handleProofing(handle, { folder, windows: () => [], fetchBytes, place: () => undefined });
  vi.unstubAllEnvs();
  const window = { send() {} } as unknown as ShellWindow;
  expect(await answer(window, 'spell:install', ['de'])).toMatchObject({ ok: false });
  expect(await answer(window, 'thes:install', [])).toMatchObject({ ok: false });
  // A mirror is the only source, and the first file that fails ends the install: hence one request
  // for each. The language code is added for dictionaries, but nothing for the thesaurus, and
  // neither address has a package name or version.
  expect(requests).toEqual(['/words/de/index.aff', `/thesaurus/${Object.keys(WORDNET.files)[0]}`]);
});

test('what arrives damaged is never kept, and what is damaged later is never used', async () => {
  damaged = true;
  const files = open();
  // index.aff passed and was kept, so the message names index.dic.
  expect(await files.install(() => {})).toEqual({
    ok: false,
    error:
      "Couldn't download the German spelling dictionary (index.dic arrived damaged). Check the internet connection and try again.",
  });
  expect(await files.isInstalled()).toBe(false);

  damaged = false;
  await files.install(() => {});
  writeFileSync(join(folder, 'de', 'index.dic'), '1\nWart\n');
  // The order matters: Wart is as long as Wort, so the check by size still says installed, until
  // read compares the digest and deletes the file.
  expect([await files.isInstalled(), await files.read('index.dic')]).toEqual([true, undefined]);
  expect(await files.isInstalled()).toBe(false);
});

test('a missing connection is told with the reason', async () => {
  const files = packageFolder(folder, info, { fetchBytes: () => Promise.reject(new Error('HTTP 503')), place });
  expect((await files.install(() => {})).error).toContain('(HTTP 503)');
});

test('all packages are known by the sizes and digests of their files', () => {
  for (const { pkg, files } of [...DICTIONARIES, WORDNET]) {
    // Also catches a package whose name is missing from package-files.json, as that one has no
    // files.
    expect(Object.keys(files).length, pkg).toBeGreaterThanOrEqual(2);
    for (const { size, sha256 } of Object.values(files)) expect([size > 0, sha256]).toEqual([true, expect.any(String)]);
  }
});

test('words are kept once and without blanks around them; what is no word is refused', async () => {
  const path = join(folder, 'custom-dictionary.json');
  const words = customWords(path);
  const answers = [];
  // In turn: blanks to trim, a plain word, one already there, a blank inside, nothing but a blank,
  // one letter over the limit of 80, and no text at all.
  for (const word of ['Zebra ', 'apple', 'Zebra', 'two words', ' ', 'x'.repeat(81), 7])
    answers.push(await words.add(word));
  expect(answers).toEqual([true, true, true, false, false, false, false]);
  expect([await words.remove('pear'), await words.remove('apple')]).toEqual([false, true]);
  // A new object reads the file afresh, so this shows what was saved, not what the first one
  // remembers.
  expect(customWords(path).list()).toEqual(['Zebra']);
});

test('a word that cannot be kept is refused, and a list that cannot be read is put aside', async () => {
  const path = join(folder, 'custom-dictionary.json');
  writeFileSync(path, '["broken');
  // Asking for the list is what reads the file and renames it.
  expect(customWords(path).list()).toEqual([]);
  expect(readFileSync(`${path}.unreadable`, 'utf8')).toBe('["broken');
  writeFileSync(join(folder, 'file'), '');
  // The parent is a file, not a folder, so nothing can be read or written there. The refused word
  // must not stay in the list.
  const nowhere = customWords(join(folder, 'file', 'words.json'));
  expect([await nowhere.add('word'), nowhere.list()]).toEqual([false, []]);
});

/** Lines of a database with the places of the others filled in for their names. */
function database(files: Record<string, readonly string[]>): void {
  // The first pass finds where each line starts, the second puts these places in for the names;
  // two are needed as a line may point to a later one or another file.
  const places = new Map<string, string>();
  for (const [name, lines] of Object.entries(files)) {
    let at = 0;
    for (const line of lines) {
      places.set(`${name.split('.')[1]}:${line.split(' ')[4]!.replace('(a)', '')}`, String(at).padStart(8, '0'));
      // A name counts as the eight digits that replace it, plus one for the line break: the line
      // of run is 64 long, so walk starts at 00000065.
      at += line.replaceAll(/<[^>]+>/g, '00000000').length + 1;
    }
  }
  for (const [name, lines] of Object.entries(files)) {
    const text = lines.map(line => line.replaceAll(/<([^>]+)>/g, (_, place) => places.get(place)!));
    writeFileSync(join(folder, 'dict', name), `${text.join('\n')}\n`);
  }
}

test('the thesaurus finds words by their forms, with what is alike and opposite', async () => {
  mkdirSync(join(folder, 'dict'));
  database({
    'data.noun': ['<noun:ice_cream> 13 n 02 ice_cream 0 icecream 0 000 | frozen cream; "he had some"'],
    'data.verb': [
      '<verb:run> 38 v 02 run 0 hurry 0 001 ! <verb:walk> v 0101 | move fast',
      '<verb:walk> 38 v 01 walk 0 000 | go',
    ],
    'data.adj': [
      '<adj:big> 00 a 01 big(a) 0 002 & <adj:vast> a 0000 ! <adj:small> a 0101 | large; ',
      '<adj:vast> 00 s 03 vast 0 huge 0 wide 0 000 | very large',
      '<adj:small> 00 a 01 small 0 000 | little',
    ],
    'data.adv': [],
  });
  const index = (pos: string, lemma: string) => {
    // The lemma must be in the data: the empty piece after the last line break has no fifth field,
    // so a search that reaches it throws.
    const line = readFileSync(join(folder, 'dict', `data.${pos}`), 'latin1')
      .split('\n')
      .find(found => found.split(' ')[4]!.startsWith(lemma))!;
    // The line's first eight characters are its own place, which leads from the index to the data.
    return `${lemma} ${pos[0]} 1 1 ! 1 0 ${line.slice(0, 8)}  `;
  };
  // The indented first line stands for the licence text at the head of WordNet's files. Lemmas are
  // given in sorted order, as there.
  const write = (pos: string, ...lemmas: string[]) =>
    writeFileSync(
      join(folder, 'dict', `index.${pos}`),
      `  1 licence\n${lemmas.map(lemma => index(pos, lemma)).join('\n')}\n`,
    );
  write('noun', 'ice_cream');
  write('verb', 'run', 'walk');
  write('adj', 'big', 'small', 'vast');
  write('adv');

  const thesaurus = wordNet(folder);
  // Capitals and extra blanks don't matter. The quoted example is cut from the gloss, and the word
  // asked for isn't among its own synonyms.
  expect(await thesaurus.lookup(' Ice  Cream')).toEqual([
    { pos: 'noun', lemma: 'ice cream', senses: [{ gloss: 'frozen cream', words: ['icecream'], antonyms: [] }] },
  ]);
  expect(await thesaurus.lookup('running')).toMatchObject([
    { pos: 'verb', lemma: 'run', senses: [{ words: ['hurry'], antonyms: ['walk'] }] },
  ]);
  // The words come from the similar entry vast, whose third word, wide, is left out; the (a) after
  // big is gone as well.
  expect(await thesaurus.lookup('biggest')).toMatchObject([
    { lemma: 'big', senses: [{ gloss: 'large', words: ['vast', 'huge'], antonyms: ['small'] }] },
  ]);
  expect(await thesaurus.lookup('nothing')).toEqual([]);
  // Closed before the folder is removed at the end of the test.
  await thesaurus.close();
});
