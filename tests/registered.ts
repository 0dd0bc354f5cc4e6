/*
 * Copies every listed registry once, when this module loads, after the imported program has filled
 * them. registerAnew then writes the copies back into the same objects, so references held
 * elsewhere stay good. Whatever is registered before that load counts as the program's own.
 */
import '../src/app/program.ts';
import '../src/app/window/start.tsx';
import { slots } from '../src/app/core/slots.ts';
import { store } from '../src/app/core/store/store.ts';
import { readers } from '../src/app/files/readers.ts';
import { TEMPLATES } from '../src/app/library/templates/catalogue.ts';
import { C, deleteHooks, runHooks } from '../src/app/ui/commands.ts';
import { DIALOGS } from '../src/app/ui/dialog-registry.ts';
import { PANES } from '../src/app/ui/pane-registry.ts';

/** Notes what a list, a record or a set holds; gives a function that puts that back. */
function kept(list: object): () => void {
  if (list instanceof Set) {
    const all = [...list];
    return () => {
      list.clear();
      for (const one of all) list.add(one);
    };
  }
  const held: Record<string, unknown> = { ...list };
  // Putting back a record restores only the reference to an array inside it, so a push onto that
  // array would survive; each such array therefore gets its own copy. Other nested objects are
  // kept by reference only.
  const inner = Object.values(held).flatMap(value => (Array.isArray(value) ? kept(value) : []));
  return () => {
    // Emptied first, because the assignment below only overwrites indexes: [a, b, c] with a and b
    // held would otherwise keep c.
    if (Array.isArray(list)) list.length = 0;
    for (const key of Object.keys(list)) if (!(key in held)) delete (list as Record<string, unknown>)[key];
    Object.assign(list, held);
    for (const putBack of inner) putBack();
  };
}

const registries = Object.values(
  import.meta.glob<object>(['../src/app/core/registries/*.ts', '!**/*.test.ts'], { eager: true }),
);
/**
 * Exported functions and plain values drop out here.
 */
const lists = registries.flatMap(module => Object.values(module)).filter(value => typeof value === 'object');
const others = [
  C,
  runHooks,
  deleteHooks,
  DIALOGS,
  PANES,
  readers,
  TEMPLATES,
  slots,
  store.afterCommit,
  store.afterStep,
];
const all = [...lists, ...others].map(kept);

/** Everything that can be extended holds what the program put there, and nothing else. */
export function registerAnew(): void {
  for (const putBack of all) putBack();
}
