import type { ClipContents } from '../../../../host/bridge.ts';
import type { Point } from '../../core/types/index.ts';
import { bridge } from '../../lib/bridge.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { taskQueue } from '../../lib/task-queue.ts';
import { pageSvg } from '../../render/page-svg.tsx';
import { svgToImage } from '../../render/picture-file.ts';
import { copiedText } from './copied-text.ts';
import { type ClipboardPayload, clipboardDoc, parsePayload } from './payload.ts';

/** What a paste finds. */
export interface ClipboardContents {
  shapes: ClipboardPayload | null;
  text: string;
  /** The data address of a picture. */
  image: string | null;
  html: string;
  svg: string;
  formats: string[];
}

/** Dots per inch of a copied picture, and how many it has on its longer side at most. */
const RESOLUTION = 150;
const LARGEST = 4000;

/** Keeps what was copied where there is no host. */
let ownClipboard: string | null = null;

/** How often shapes were pasted at each place since the last copy, and how far from it they lie so as to hide nothing. */
export const pastes = new Map<string, { times: number; aside: Point }>();

/** The copy that is still on its way: a paste that follows at once waits for it. */
let writing: Promise<unknown> = Promise.resolve();

/** What that copy holds: a paste of shapes needn't wait for their picture. `isThere` tells that only that is missing. */
let onItsWay: { no: number; shapes: string; text: string; isThere?: boolean } | undefined;

/** How many copies there have been: what is still on its way when there is another one stays away. */
let copies = 0;

// Texts are copied by the browser, which also says so when there is none.
for (const name of ['copy', 'cut'] as const)
  globalThis.addEventListener?.(name, event => {
    if (event.defaultPrevented || String(getSelection())) copies++;
  });

// Whoever goes to another window may copy there: a picture that came later would take the place of that.
globalThis.addEventListener?.('blur', () => {
  if (onItsWay?.isThere) leaveOut();
});

/** Does without the picture of what was copied last. */
function leaveOut(): void {
  onItsWay = undefined;
  writing = Promise.resolve();
}

const inTurn = taskQueue();

/** Held while a window writes what was copied there: one that pastes at once waits for it, though not for ever. */
const LOCK = 'orvandel-clipboard';
const PATIENCE = 3000;

function whileOthersWait<T>(write: () => Promise<T>): Promise<T> {
  let end = () => {};
  const ended = new Promise<void>(done => {
    end = done;
  });
  globalThis.navigator?.locks?.request(LOCK, { mode: 'shared' }, () => ended).catch(() => undefined);
  return write().finally(end);
}

/** Settles when other windows have written what was copied there. */
export const othersReady = async (): Promise<unknown> =>
  globalThis.navigator?.locks
    ?.request(LOCK, { signal: AbortSignal.timeout(PATIENCE) }, () => undefined)
    .catch(() => undefined);

/** Settles when the clipboard has all of what was copied last, or has refused it. */
export const clipboardReady = (): Promise<unknown> => writing;

/** Copied shapes as a picture file's SVG text; `margin` in inches. */
export function payloadSvg(payload: ClipboardPayload, margin: number, prefix: string) {
  const { doc, page } = clipboardDoc(payload);
  return pageSvg(doc, page, { area: 'drawing', background: null, margin, prefix });
}

async function payloadPicture(payload: ClipboardPayload): Promise<string | undefined> {
  try {
    const { svg, bounds } = payloadSvg(payload, 0.05, 'clip-');
    const scale = Math.min(RESOLUTION, LARGEST / Math.max(bounds.w, bounds.h));
    return bytesToDataUrl(await svgToImage(svg, bounds.w * scale, bounds.h * scale), 'image/png');
  } catch (error) {
    console.warn('copied without a picture', error);
    return undefined;
  }
}

/**
 * Puts copied shapes on the clipboard, with a text (their own); gives whether they are there. Their picture follows as soon
 * as it is made: by then the user may be in another window, and the browser refuses the clipboard to this one.
 */
export function writeClipboard(payload: ClipboardPayload, text?: string): Promise<boolean> {
  pastes.clear();
  const no = ++copies;
  const isLast = () => onItsWay?.no === no;
  const write = async () => {
    const shapes = JSON.stringify(payload);
    const words = text ?? (copiedText(payload) || ' ');
    onItsWay = { no, shapes, text: words };
    if (bridge) return put({ shapes, text: words }, () => no === copies);
    ownClipboard = shapes;
    return true;
  };
  const addPicture = async (isThere: boolean) => {
    if (!isThere || !bridge || !isLast()) return;
    if (!document.hasFocus()) return leaveOut();
    const { shapes, text } = onItsWay!;
    onItsWay!.isThere = true;
    const image = await payloadPicture(payload);
    if (image) await put({ shapes, text, image }, () => no === copies && isLast());
  };
  const written = whileOthersWait(write);
  writing = written
    .then(addPicture)
    .catch(() => undefined)
    .finally(() => {
      if (isLast()) onItsWay = undefined;
    });
  return written;
}

/** Writes when it is its turn, unless by then there is something newer. */
const put = (contents: ClipContents, isWanted: () => boolean): Promise<boolean> =>
  inTurn(async () => !isWanted() || bridge!.clipWrite(contents));

const SVG_TEXT = /^\s*(?:<\?xml[^>]*\?>\s*)?<svg[\s>]/i;

/** What the clipboard holds. With `shapesSoon` copied shapes are given while their picture is still being made. */
export async function readClipboard({ shapesSoon = false } = {}): Promise<ClipboardContents> {
  if (shapesSoon && onItsWay?.no === copies) {
    const { shapes, text } = onItsWay;
    return { shapes: parsePayload(shapes), text, image: null, html: '', svg: '', formats: [] };
  }
  await Promise.all([clipboardReady(), othersReady()]);
  const found = await bridge?.clipRead();
  const { text = '', html = '', image = null, formats = [] } = found ?? {};
  return {
    shapes: parsePayload(found ? found.shapes : ownClipboard),
    text,
    html,
    image,
    svg: found?.svg || (SVG_TEXT.test(text) ? text : ''),
    formats,
  };
}
