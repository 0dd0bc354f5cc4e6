/*
 * Routes files dropped on the window either into the page as pictures or to the command that opens
 * a drawing. The drop listener copies the file list and hands it to `take`, which looks at the
 * first bytes of the files and picks `place` or `open`. Errors in placing pictures become a toast,
 * while other errors reach the console through the listener.
 */
import { pointInside } from '../canvas/view/canvas-point.ts';
import { store } from '../core/store/store.ts';
import { toPage } from '../core/view/viewport.ts';
import { openPath } from '../files/commands/open.ts';
import { bridge } from '../lib/bridge.ts';
import { pictureType, XML_START } from '../lib/pictures/picture-type.ts';
import { noteSource } from '../lib/pictures/source-files.ts';
import { reasonOf } from '../lib/reason.ts';
import { placePictures } from '../shell/families/insert.ts';
import { type PictureFile, pictureFile } from '../ui/picture-files.ts';

/**
 * While files are still being dragged, the browser hides the list itself and tells only the types,
 * so this can't count files.
 */
const holdsFiles = (event: DragEvent) => event.dataTransfer?.types.includes('Files');

/** Whether the window shows its page, and not the File view or a slide show. */
const showsPage = () => store.backstage === null && !store.presentation;

const bytesOf = async (file: Blob) => new Uint8Array(await file.arrayBuffer());

/**
 * Reads no more than the first `XML_START` bytes, so a large drawing isn't loaded just to find its
 * type.
 */
const isPicture = async (file: File) => pictureType(await bytesOf(file.slice(0, XML_START))) !== undefined;

async function pictureIn(file: File): Promise<PictureFile> {
  const picture = pictureFile(file.name, await bytesOf(file));
  // A path that can't be found gives an empty string, and the picture is placed without a noted
  // source.
  const path = await bridge?.pathFor(file).catch(() => '');
  if (path) noteSource(picture.data, { path, mtime: file.lastModified });
  return picture;
}

/** Pictures that are dropped on the page lie there; beside it, where there is room. */
async function place(files: readonly File[], event: DragEvent): Promise<void> {
  const canvas = document.querySelector('.canvas');
  const point = canvas && pointInside(canvas, event);
  // Worked out before the pictures are read in full, so scrolling meanwhile doesn't move the
  // place. Without a point inside the canvas, `placePictures` gets no place.
  const at = point ? toPage(point) : undefined;
  const pictures = await Promise.all(files.map(pictureIn));
  await placePictures(pictures, at);
}

async function open(file: File): Promise<void> {
  const path = (await bridge?.pathFor(file)) || (file as File & { path?: string }).path;
  if (path) await openPath(path);
}

async function take(files: readonly File[], event: DragEvent): Promise<void> {
  // The File view and a slide show are ruled out first, so no file is read there. One file that is
  // no picture sends the whole drop to `open`.
  const arePictures = showsPage() && (await Promise.all(files.map(isPicture))).every(Boolean);
  // Of several files only the first is opened. The list is never empty here, as the listener
  // returns early on none.
  if (!arePictures) return open(files[0]!);
  try {
    await place(files, event);
  } catch (error) {
    store.showToast(reasonOf(error), 'error');
  }
}

/** Takes files that are dropped anywhere on the window: pictures join the page, a drawing opens. */
export function acceptDroppedFiles(): void {
  addEventListener('dragover', event => {
    // Without this the browser refuses the drop and no `drop` event follows.
    if (holdsFiles(event)) event.preventDefault();
  });
  addEventListener('drop', event => {
    // Copied at once, because the browser empties the transfer after the event, while `take` goes
    // on later.
    const files = [...(event.dataTransfer?.files ?? [])];
    // A drop that another listener has already taken is left to it.
    if (!files.length || event.defaultPrevented) return;
    event.preventDefault();
    take(files, event).catch(console.error);
  });
}
