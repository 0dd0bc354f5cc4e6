/** The packages that are part of the program, by what they do in it. */
export const COMPONENTS: readonly (readonly [name: string, folder: string])[] = [
  ['Preact', 'preact'],
  ['Preact Render To String', 'preact-render-to-string'],
  ['Mutative', 'mutative'],
  ['fflate', 'fflate'],
  ['polygon-clipping', 'polygon-clipping'],
  ['robust-predicates', 'robust-predicates'],
  ['Lucide', 'lucide'],
  ['Inter', '@fontsource-variable/inter'],
  ['Carlito', '@fontsource/carlito'],
  ['Arimo', '@fontsource/arimo'],
  ['Tinos', '@fontsource/tinos'],
  ['Cousine', '@fontsource/cousine'],
  ['Noto Sans Math', '@fontsource/noto-sans-math'],
  ['Noto Sans Symbols', '@fontsource/noto-sans-symbols'],
  ['Noto Sans Symbols 2', '@fontsource/noto-sans-symbols-2'],
  ['hunspell-asm', 'hunspell-asm'],
  ['nanoid', 'nanoid'],
  ['English spelling dictionary (United States)', 'dictionary-en'],
  ['English spelling dictionary (Canada)', 'dictionary-en-ca'],
  ['English spelling dictionary (United Kingdom)', 'dictionary-en-gb'],
  ['English spelling dictionary (Australia)', 'dictionary-en-au'],
];

/**
 * Maps each matching path to a function that loads the license as raw text, so nothing is read
 * before fileOf calls it. Vite resolves these patterns at build time and needs them as literals,
 * which is why they cannot be made from COMPONENTS. A new entry there needs a path here and in
 * VERSIONS. File names differ between packages: polygon-clipping has LICENSE.md and the
 * dictionaries a lower-case license.
 */
const LICENSES = import.meta.glob<string>(
  [
    '../../../../node_modules/{preact,preact-render-to-string,mutative,fflate,robust-predicates,lucide}/LICENSE',
    '../../../../node_modules/polygon-clipping/LICENSE.md',
    '../../../../node_modules/@fontsource/{carlito,noto-sans-math,noto-sans-symbols,noto-sans-symbols-2}/LICENSE',
    '../../../../node_modules/@fontsource/{arimo,tinos,cousine}/LICENSE',
    '../../../../node_modules/@fontsource-variable/inter/LICENSE',
    '../../../../node_modules/{hunspell-asm,nanoid}/LICENSE',
    '../../../../node_modules/dictionary-{en,en-ca,en-gb,en-au}/license',
  ],
  { query: '?raw', import: 'default' },
);

/**
 * Takes just the version field of each package.json, so the headings follow the installed packages
 * and no number is kept by hand. It has to cover the same folders as LICENSES.
 */
const VERSIONS = import.meta.glob<string>(
  [
    '../../../../node_modules/{preact,preact-render-to-string,mutative,fflate,polygon-clipping}/package.json',
    '../../../../node_modules/{robust-predicates,lucide,hunspell-asm,nanoid}/package.json',
    '../../../../node_modules/dictionary-{en,en-ca,en-gb,en-au}/package.json',
    '../../../../node_modules/@fontsource/{carlito,noto-sans-math,noto-sans-symbols,noto-sans-symbols-2}/package.json',
    '../../../../node_modules/@fontsource/{arimo,tinos,cousine}/package.json',
    '../../../../node_modules/@fontsource-variable/inter/package.json',
  ],
  { import: 'version' },
);

/**
 * The rule above and below each title. The test expects exactly 80 dashes under a heading.
 */
const LINE = '-'.repeat(80);

const MIT = `Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated
documentation files (the "Software"), to deal in the Software without restriction, including without limitation the
rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit
persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the
Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE
WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR
COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR
OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`;

const OPENING = `Orvandel - Third-Party Notices
${'='.repeat(32)}

Orvandel is made by Quendrix. It is not affiliated with or endorsed by Microsoft.
Microsoft, Visio, Windows and Office are trademarks of the Microsoft group of companies.

Orvandel includes the following open-source components, each under its license, reproduced below.`;

/** Packages that carry no file with their license, and parts of the program that are no package. */
const FURTHER: readonly (readonly [title: string, text: string])[] = [
  ['splaytree', `The MIT License\n\nCopyright (c) Alexander Milevski\n\n${MIT}`],
  ['emscripten-wasm-loader', `The MIT License\n\nCopyright (c) 2017 OJ Kwon\n\n${MIT}`],
  [
    'Hunspell',
    `Hunspell checks the spelling. It is used unchanged, under the Mozilla Public License 1.1, in a build that runs inside
the web engine. Its source code is at https://hunspell.github.io, the license at https://www.mozilla.org/MPL/1.1/.`,
  ],
  [
    'ECMA-376 preset shape definitions',
    `The geometry of the basic shapes, arrows, callouts, stars and flowchart shapes is computed from the definitions of
ECMA-376, Office Open XML. (c) Ecma International.`,
  ],
  [
    'Online services (used only when you ask)',
    `Online Pictures searches Openverse and Wikimedia Commons; each picture has a license of its own.
The thesaurus may ask Datamuse for related words.
Dictionaries for languages other than English are downloaded when they are first chosen, each with its own license.`,
  ],
];

/**
 * The title gets a line to itself between two rules, which is how the test finds a package by
 * name. Trimming keeps the distance between sections the same, whatever blank lines a license file
 * begins or ends with.
 */
const section = (title: string, text: string) => `${LINE}\n${title}\n${LINE}\n\n${text.trim()}`;

/**
 * The slashes on both sides make the folder match as a whole: 'preact' finds /node_modules/preact/
 * but not /node_modules/preact-render-to-string/. The folder must be in the given map, since a
 * miss throws at the index and so rejects the whole notices text. The result is a promise, because
 * the loader found is called at once.
 */
const fileOf = (files: Record<string, () => Promise<string>>, folder: string) =>
  Object.entries(files).find(([path]) => path.includes(`/node_modules/${folder}/`))![1]();

/** The notices as one text; read when they are first asked for. */
export async function thirdPartyNotices(): Promise<string> {
  // All packages begin to load together, and the version and license of one are read side by side.
  // 'Preact' with its version becomes a heading such as "Preact 1.2.3".
  const packages = COMPONENTS.map(async ([name, folder]) => {
    const [version, license] = await Promise.all([fileOf(VERSIONS, folder), fileOf(LICENSES, folder)]);
    return section(`${name} ${version}`, license);
  });
  const further = FURTHER.map(([title, text]) => section(title, text));
  // Promise.all keeps the order of COMPONENTS, whichever file arrives first. One file that fails
  // to load rejects the whole text, so a partial list is never returned.
  return [OPENING, ...(await Promise.all(packages)), ...further].join('\n\n');
}
