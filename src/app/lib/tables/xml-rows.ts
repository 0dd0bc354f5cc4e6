/*
 * Turns an XML text into rows by finding the largest group of siblings with the same local name
 * and making each of them a record. Each record becomes a map from column names to texts, and
 * recordRows lays these maps out as a table.
 */
import type { Pieces } from '../pieces.ts';
import { parseXml } from '../xml.ts';
import { recordRows } from './records.ts';

/** The records of an XML file as rows: the elements of one name that are most beside each other. */
export function* xmlRows(text: string): Pieces<string[][]> {
  let root: Element;
  try {
    root = parseXml(text).documentElement;
  } catch {
    throw new Error('This XML file could not be read.');
  }
  yield;
  return yield* recordRows(recordsBelow(root).map(recordCells));
}

function recordsBelow(root: Element): Element[] {
  let most: Element[] = [];
  for (const parent of [root, ...root.querySelectorAll('*')]) {
    // A parent with no more children than the best group can't hold a larger one. Of groups equal
    // in size, the first found stays.
    if (parent.childElementCount <= most.length) continue;
    for (const group of byName(parent.children)) if (group.length > most.length) most = group;
  }
  return most;
}

function byName(elements: Iterable<Element>): Element[][] {
  const groups = new Map<string, Element[]>();
  for (const element of elements) {
    const group = groups.get(element.localName);
    if (group) group.push(element);
    else groups.set(element.localName, [element]);
  }
  return [...groups.values()];
}

function recordCells(record: Element): Map<string, string> {
  const cells = new Map<string, string>();
  for (const { name, value } of record.attributes) if (!/^xmlns\b/.test(name)) cells.set(name, value);
  // A child replaces an attribute or an earlier child of the same name, so the last one counts.
  for (const child of record.children) cells.set(child.localName, child.textContent.trim());
  if (cells.size === 0) cells.set(record.localName, record.textContent.trim());
  return cells;
}
