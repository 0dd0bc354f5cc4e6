import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { fromDisk } from '../../lib/user-files.ts';
import { ask } from '../../ui/message.ts';
import { isElsewhere, warningOf } from '../../ui/other-computers.ts';

/** Extensions of files that are opened: documents, pictures, recordings and pages. Any other may run something. */
const DOCUMENTS = new Set(
  [
    'orvandel ovstencil vsdx vsdm vsd vdx vssx vssm vss vstx vst pdf xps oxps ps djvu epub rtf txt text md log tex',
    'doc docx docm dot dotx odt ott pages xls xlsx xlsm xlsb xlt xltx ods ots numbers csv tsv ppt pptx pptm pps ppsx pot potx',
    'odp otp odg key mpp mpt mpx xer bpmn opml mm xmind drawio dxf dwg dwf dgn step stp igs iges stl skp ifc rvt',
    'png jpg jpeg jpe jfif gif bmp webp ico tif tiff svg emf wmf heic heif avif psd ai eps xcf raw',
    'mp3 wav ogg oga flac m4a aac wma mp4 m4v mov avi mkv webm wmv mpg mpeg',
    'html htm xhtml xml json yaml yml sql ddl ics vcf eml msg kml kmz gpx zip 7z rar gz tar',
  ].flatMap(kinds => kinds.split(' ')),
);

function pathOf(address: string): string {
  if (!/^file:/i.test(address)) return address;
  try {
    const { host, pathname } = new URL(address);
    // With a host the file lies on another machine.
    return (host && `//${host}`) + decodeURIComponent(pathname).replace(/^\/(?=[a-z]:)/i, '');
  } catch {
    return address.replace(/^file:\/*/i, '');
  }
}

/** Whether a file or folder can be opened without something being run. */
async function isDocument(path: string, name: string): Promise<boolean> {
  const { platform } = await bridge!.info();
  const isWindows = platform === 'win32';
  // Windows takes no account of points and blanks at the end of a name, nor of what follows a colon.
  const file = (isWindows ? name.split(':')[0]! : name).replace(/[\s.]+$/, '');
  const extension = /\.([^.]*)$/.exec(file)?.[1]?.toLowerCase();
  if (extension !== undefined && DOCUMENTS.has(extension)) return true;
  const about = await fromDisk(path, bridge!.stat(path));
  if (extension === undefined) return !about?.program;
  // There a folder with such a name may be a program.
  return platform !== 'darwin' && about?.folder === true;
}

const TRUST = 'Open only files you trust.';
const HERE = `It opens in the program your computer uses for this kind of file. ${TRUST}`;

/** Opens a file that the drawing links to, once the user agrees; what may be a program is only shown in its folder. */
export async function openLinkedFile(address: string): Promise<void> {
  if (!bridge) return;
  const path = pathOf(address);
  const name = base(path);
  const mayOpen = async (detail: string) => (await ask(`Open ${name}?`, detail, ['Open', 'Cancel'])) === 0;
  const far = isElsewhere(path);
  if (far && !(await mayOpen(`${warningOf(path)} ${TRUST}`))) return;
  if (!(await fromDisk(path, bridge.exists(path)))) {
    store.showToast(`Orvandel can't find ${name}. It may have been moved or renamed.`, 'error');
    return;
  }
  if (!(await isDocument(path, name))) {
    await bridge.message({
      type: 'warning',
      message: 'Orvandel opens only documents, pictures and web pages from drawings.',
      detail: `${name} may run something on this computer, so it is shown in its folder instead.`,
      buttons: ['OK'],
    });
    await bridge.showItem(path);
    return;
  }
  if (far || (await mayOpen(HERE))) await bridge.openPath(path);
}
