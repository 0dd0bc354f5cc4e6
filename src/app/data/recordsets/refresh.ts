import { isEqual } from '../../core/equal.ts';
import type { RefreshConflict } from '../../core/store/state.ts';
import { store } from '../../core/store/store.ts';
import type { Doc, Recordset } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { bridge } from '../../lib/bridge.ts';
import { counted } from '../../lib/counted.ts';
import { listed } from '../../lib/listed.ts';
import { inTurns } from '../../lib/pieces.ts';
import { readTableFile } from '../../lib/tables/read-table-file.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { fromDisk, readUserFile } from '../../lib/user-files.ts';
import { showLinked } from '../graphics/default-graphic.ts';
import { rebuildPivotsOf } from '../pivot/diagram.ts';
import { conflictsInSight } from './conflict-places.ts';
import { whenIdle } from './idle.ts';
import { isReadSource, isTableFile, mayRead, mayReadQuietly } from './known-sources.ts';
import { linkedFields } from './link-row.ts';
import { followed, newcomers, type Renewed, rowBefore } from './moved-rows.ts';
import { columnNames, recordsetFrom, rowsById } from './recordset.ts';
import { type Relinked, relink } from './relink.ts';
import { fieldsOfRenamed, linkOfRenamed, rowOfRenamed } from './renamed-columns.ts';
import { renewed } from './renewed.ts';
import { replacedOn } from './replaced-edits.ts';

export interface RefreshResult {
  done: number;
  failed: number;
  conflicts: RefreshConflict[];
  /** What shapes are called on which the user had typed other values than the data had, which are gone now. */
  replaced: string[];
}

/** How each recordset's file was when it was last read: size and time. */
const lastRead = new Map<string, string>();

/** Another drawing has come: its data may be older than the files. */
export const forgetFiles = (): void => lastRead.clear();

/**
 * Called in the edit that brings tables up to date, once for each, when the linked shapes have their new values: with the
 * draft, the drawing before and the table before and after. They give what the user should know.
 */
export const refreshHooks = new Set<(draft: Doc, doc: Doc, renewed: Renewed) => readonly RefreshConflict[]>();

/** One after the other, so that none works on what another is about to replace. */
const inLine = taskQueue();

/**
 * Reads the files of recordsets again, all of them when none are named, and brings the shapes linked to them up to date.
 * A quiet refresh, which nobody asked for, reads only files that the user chose or allowed for this drawing and that have
 * changed, says nothing, and is one undo step with the quiet one before it.
 */
export async function refreshData(ids?: readonly string[], quiet = false): Promise<RefreshResult> {
  if (quiet) await disksAnswer(ids);
  return inLine(() => refresh(ids, quiet));
}

/** Files whose disks have yet to answer. */
const asked = new Map<string, Promise<unknown>>();

/**
 * Settles when the user has said which files a quiet refresh may read, and all of them can be reached: it would keep others
 * waiting, and nobody were told why.
 */
async function disksAnswer(ids: readonly string[] | undefined): Promise<void> {
  const answer = (path: string) => {
    const end = () => void asked.delete(path);
    const task = asked.get(path) ?? bridge?.stat(path).then(end, end);
    if (task) asked.set(path, task);
    return task;
  };
  const named = store.doc.recordsets.filter(({ id }) => !ids || ids.includes(id)).map(({ source }) => source);
  for (const source of new Set(named)) if (source && (await mayReadQuietly(source))) await answer(source);
}

async function refresh(ids: readonly string[] | undefined, quiet: boolean): Promise<RefreshResult> {
  const result: RefreshResult = { done: 0, failed: 0, conflicts: [], replaced: [] };
  if (!bridge) return result;
  const { doc } = store;
  const read: Recordset[] = [];
  for (const recordset of doc.recordsets) {
    const { id, source } = recordset;
    if (!source || (ids && !ids.includes(id))) continue;
    if (!(await (quiet ? isReadSource(source) : mayRead(source)))) continue;
    const asked = bridge.stat(source);
    const stat = await (quiet ? asked : fromDisk(source, asked).catch(() => null));
    const state = stat && `${source} ${stat.size} ${stat.mtime}`;
    if (quiet && state && lastRead.get(id) === state) continue;
    try {
      if (!state) throw new Error(`${source} is missing`);
      read.push(await readAgain(recordset, quiet));
      lastRead.set(id, state);
      result.done++;
    } catch (error) {
      console.warn('a data source was not refreshed', error);
      result.failed++;
    }
  }
  if (read.length > 0) {
    Object.assign(result, await apply(doc.id, read, quiet));
    store.set('refreshConflicts', result.conflicts);
  }
  if (!quiet) report(result);
  else if (result.replaced.length > 0) store.showToast(tellReplaced(result.replaced));
  return result;
}

async function readAgain({ id, source, sheet, name, key }: Recordset, quiet: boolean): Promise<Recordset> {
  if (!isTableFile(source)) throw new Error(`${source} is no table`);
  const bytes = await (quiet ? bridge!.readFile(source) : readUserFile(source));
  const tables = await readTableFile(source, bytes);
  const named = tables.find(table => table.name === (sheet ?? name));
  const table = named ?? (sheet === undefined ? tables[0] : undefined);
  if (!table) throw new Error(`${source} has no table ${sheet}`);
  // A drawing that was made when titles counted as the header goes on with the columns that it has.
  const whole = { ...table, rows: [...(table.above ?? []), ...table.rows] };
  const hadTitle = !columnNames(table).includes(key) && columnNames(whole).includes(key);
  return { ...(await inTurns(recordsetFrom(hadTitle ? whole : table, source, name, key))), id };
}

/** The rows that shapes of a drawing name, by recordset. */
function namedRows({ pages }: Doc): Map<string, Set<string>> {
  const named = new Map<string, Set<string>>();
  for (const { shapes } of pages) {
    for (const { dlink } of Object.values(shapes)) {
      if (!dlink) continue;
      const rows = named.get(dlink.rs);
      if (rows) rows.add(dlink.row);
      else named.set(dlink.rs, new Set([dlink.row]));
    }
  }
  return named;
}

/** Puts what was read into the drawing as it is by then, as one step; none when nothing differs. */
async function apply(
  docId: string,
  read: readonly Recordset[],
  quiet: boolean,
): Promise<Pick<RefreshResult, 'conflicts' | 'replaced'>> {
  for (;;) {
    await whenIdle();
    const { doc } = store;
    if (doc.id !== docId) return { conflicts: [], replaced: [] };
    const named = namedRows(doc);
    const conflicts: RefreshConflict[] = [];
    const pairs = new Map<string, { old: Recordset; now: Recordset }>();
    for (const fresh of read) {
      const old = doc.recordsets.find(({ id }) => id === fresh.id);
      if (old?.source !== fresh.source) continue;
      const { recordset, conflicts: found } = await inTurns(renewed(old, fresh, named.get(old.id) ?? new Set()));
      pairs.set(old.id, { old, now: recordset });
      conflicts.push(...found);
    }
    // The user went on meanwhile.
    if (store.doc !== doc) continue;
    commit(doc, pairs, conflicts, quiet);
    return {
      conflicts: conflictsInSight(doc, store.doc, conflicts),
      replaced: replacedOn(doc, store.doc, pairs),
    };
  }
}

function commit(
  doc: Doc,
  pairs: ReadonlyMap<string, { old: Recordset; now: Recordset }>,
  conflicts: RefreshConflict[],
  quiet: boolean,
): void {
  const changes: ({ page: number; id: string } & Relinked)[] = [];
  for (const [at, page] of doc.pages.entries()) {
    for (const shape of Object.values(page.shapes)) {
      const { id, data, dlink } = shape;
      const pair = dlink && pairs.get(dlink.rs);
      if (!pair) continue;
      const { old, now } = pair;
      const before = rowBefore(pair, dlink.row);
      const row = rowsById(now).get(dlink.row);
      const next = followed(doc, pair, shape);
      if (next === 'gone') {
        const key = before?.cells[dlink.match!.column] ?? '';
        conflicts.push({ rs: now.id, source: now.name, kind: 'missing', key, shape: id, page: page.id });
        changes.push({ page: at, id, data: data ?? [] });
        continue;
      }
      if (next && next !== 'differs') {
        changes.push({ page: at, id, ...next });
        continue;
      }
      if (!row) {
        const key = before?.cells[old.key] ?? '';
        conflicts.push({ rs: now.id, source: now.name, kind: 'missing', key, shape: id, page: page.id });
        continue;
      }
      if (next === 'differs') {
        const key = before?.cells[old.key] ?? '';
        conflicts.push({ rs: now.id, source: now.name, kind: next, key, shape: id, page: page.id });
      }
      const fields = linkedFields(fieldsOfRenamed(data, pair), now, row, rowOfRenamed(before, pair));
      const link = linkOfRenamed(dlink, pair);
      if (fields !== data || link !== dlink) changes.push({ page: at, id, data: fields, dlink: link });
    }
  }
  const linked = [...pairs.values()].map(pair => ({ pair, added: newcomers(doc, pair) }));
  const differ = [...pairs.values()].filter(({ old, now }) => old !== now);
  if (changes.length === 0 && differ.length === 0 && linked.every(({ added }) => added.length === 0)) return;
  const refreshed = new Date().toISOString();
  const renewedTables = new Map(differ.map(({ now }) => [now.id, { ...now, refreshed }]));
  let told: RefreshConflict[] = [];
  const recipe = (draft: Doc) => {
    for (const [at, { id }] of doc.recordsets.entries()) {
      const pair = pairs.get(id);
      if (pair && pair.now !== pair.old) draft.recordsets[at] = pair.now;
    }
    for (const { page, id, ...relinked } of changes) relink(draft.pages[page]!.shapes[id]!, relinked);
    for (const { pair, added } of linked) {
      for (const { page, id, relinked } of added) {
        relink(draft.pages[page]!.shapes[id]!, relinked);
        showLinked(draft, draft.pages[page]!, pair.now, [id]);
      }
    }
    told = [...pairs.values()].flatMap(pair => [...refreshHooks].flatMap(hook => hook(draft, doc, pair)));
    rebuildPivotsOf(draft, doc, renewedTables);
    // A new time alone is no step: shapes may keep what the drawing says against their table.
    if (isEqual(plain(draft), doc)) return;
    for (const recordset of draft.recordsets) if (pairs.has(recordset.id)) recordset.refreshed = refreshed;
  };
  store.execDoc('Refresh Data', recipe, { ofItself: true, ...(quiet && { merge: 'refresh data' }) });
  conflicts.push(...told);
}

const tellReplaced = (names: readonly string[]): string =>
  `The data took the place of what was typed on ${counted(names.length, 'shape')}: ${listed(names)}.`;

function report({ done, failed, conflicts, replaced }: RefreshResult): void {
  if (conflicts.length > 0) store.openDialog('refreshConflicts');
  const text = `Refreshed ${counted(done, 'data source')}`;
  const more = replaced.length > 0 ? ` ${tellReplaced(replaced)}` : '';
  if (failed > 0) store.showToast(`${text}; ${failed} couldn't be found.${more}`, 'error');
  else store.showToast(`${text}.${more}`);
}
