/**
 * Texts that take long to make, kept by the browser until the program changes. Nothing depends on them: where the browser
 * keeps nothing, they are made again.
 */

/** Changes with every line of the program. While that is developed, nothing is kept. */
const PROGRAM = import.meta.env.PROD
  ? document.querySelector<HTMLScriptElement>('script[type=module]')?.src
  : undefined;

let opened: Promise<Cache | undefined> | undefined;

async function openShelf(): Promise<Cache | undefined> {
  if (!PROGRAM) return undefined;
  const old = (await caches.keys()).filter(name => name !== PROGRAM);
  await Promise.all(old.map(name => caches.delete(name)));
  return caches.open(PROGRAM);
}

function shelf(): Promise<Cache | undefined> {
  opened ??= openShelf().catch(() => undefined);
  return opened;
}

const addressOf = (key: string) => `/kept/${encodeURIComponent(key)}`;

export async function keptText(key: string): Promise<string | undefined> {
  const found = await (await shelf())?.match(addressOf(key)).catch(() => undefined);
  return found?.text();
}

export async function keepText(key: string, text: string): Promise<void> {
  await (await shelf())?.put(addressOf(key), new Response(text)).catch(() => {});
}
