// Writes the sizes and digests of the files that the program downloads for spelling and thesaurus, by which it knows them.
// To be run when a version in host/proofing/dictionaries.ts changes.
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runnerImport } from 'vite';
import { ROOT } from './setup.mjs';

const folder = join(ROOT, 'host', 'proofing');
const { module } = await runnerImport(join(folder, 'dictionaries.ts'), { configFile: false, logLevel: 'error' });
const { DICTIONARIES, WORDNET } = module;
/**
 * Gives eight names, from dict/index.noun to dict/data.adv.
 */
const parts = ['index', 'data'].flatMap(kind => ['noun', 'verb', 'adj', 'adv'].map(pos => `dict/${kind}.${pos}`));

const all = {};
for (const { pkg, version } of [...DICTIONARIES, WORDNET]) {
  // Each package gets a folder of its own, because npm archives all unpack into a folder called
  // "package" and would mix their files.
  const place = mkdtempSync(join(tmpdir(), 'package-'));
  // With --json, npm prints an array with one entry for each package packed, and its filename is
  // the archive's name inside the destination.
  const [{ filename }] = JSON.parse(
    execFileSync('npm', ['pack', '--json', '--silent', '--pack-destination', place, `${pkg}@${version}`], {
      encoding: 'utf8',
    }),
  );
  execFileSync('tar', ['xzf', join(place, filename), '-C', place]);
  const root = join(place, 'package');
  const wanted = pkg === WORDNET.pkg ? [...parts, 'LICENSE'] : ['index.aff', 'index.dic', 'license'];
  all[pkg] = {};
  for (const name of wanted) {
    // A name that the package doesn't hold is left out of the table without a word; the line
    // printed below shows which were found.
    if (!existsSync(join(root, name))) continue;
    // Read without an encoding, so that size and digest count the raw bytes and not decoded
    // characters.
    const bytes = readFileSync(join(root, name));
    const sha256 = createHash('sha256').update(bytes).digest('hex');
    all[pkg][name] = { size: bytes.length, sha256 };
  }
  rmSync(place, { recursive: true, force: true });
  console.log(pkg, version, Object.keys(all[pkg]).join(' '));
}
// Written only after the last package. If npm or tar fails, execFileSync throws and the former
// table stays as it was.
writeFileSync(join(folder, 'package-files.json'), `${JSON.stringify(all, null, 2)}\n`);
