// Writes the words of the King James Bible that the English dictionary lacks, as a further dictionary. The text is that of
// Debian's package bible-kjv, whose reader must be installed: apt-get install bible-kjv.
import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadModule } from 'hunspell-asm';
import { ROOT } from './setup.mjs';

const output = join(ROOT, 'src', 'app', 'speller', 'words', 'kjv.dic');
const english = join(ROOT, 'node_modules', 'dictionary-en');

const text = execFileSync('bible', ['-f', 'gen1:1-rev22:21'], { encoding: 'utf8', maxBuffer: 1 << 26 });
const verses = text.split('\n').map(line => line.replace(/^\S+ /, ''));
const found = new Set(verses.flatMap(verse => verse.match(/[A-Za-z]+(?:-[A-Za-z]+)*/g) ?? []));

const factory = await loadModule();
const [aff, dic] = ['aff', 'dic'].map(kind => factory.mountBuffer(readFileSync(join(english, `index.${kind}`))));
const engine = factory.create(aff, dic);

const isName = word => /^[A-Z]/.test(word) && !found.has(word.toLowerCase());
const words = [...found]
  .filter(word => word.length > 1 && !/^[A-Z]+$/.test(word))
  .map(word => (isName(word) ? word : word.toLowerCase()))
  .filter(word => !word.split('-').every(part => engine.spell(part)));
const lines = [...new Set(words)].sort().map(word => (isName(word) ? `${word}/M` : word));
writeFileSync(output, `${lines.length}\n${lines.join('\n')}\n`);
console.log(`${lines.length} words in ${output}`);
