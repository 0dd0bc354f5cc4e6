import { store } from '../../core/store/store.ts';
import { bridge } from '../../lib/bridge.ts';
import { base } from '../../lib/file-name.ts';
import { fromDisk } from '../../lib/user-files.ts';
import { ask } from '../../ui/message.ts';
import { isElsewhere, warningOf } from '../../ui/other-computers.ts';

/** Extensions of files that run when they are opened. */
const PROGRAMS = new Set(
  'exe bat cmd com scr pif ps1 psm1 vbs vbe js jse wsf wsh msi msp lnk hta cpl jar reg appref-ms application url scf chm py pyw jnlp'.split(
    ' ',
  ),
);

/** Further ones where the system is not Windows. */
const UNIX_PROGRAMS = new Set('sh run desktop appimage command tool terminal workflow app'.split(' '));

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

/** Whether a file would run as a program. */
async function isProgram(path: string, name: string): Promise<boolean> {
  const { platform } = await bridge!.info();
  const isWindows = platform === 'win32';
  // Windows takes no account of points and blanks at the end of a name, nor of what follows a colon.
  const file = (isWindows ? name.split(':')[0]! : name).replace(/[\s.]+$/, '');
  const extension = /\.([^.]*)$/.exec(file)?.[1]?.toLowerCase();
  if (extension === undefined) return !isWindows && Boolean((await fromDisk(path, bridge!.stat(path)))?.program);
  return PROGRAMS.has(extension) || (!isWindows && UNIX_PROGRAMS.has(extension));
}

const TRUST = 'Open only files you trust.';
const HERE = `It opens in the program your computer uses for this kind of file. ${TRUST}`;

/** Opens a file that the drawing links to, once the user agrees; a program is only shown in its folder. */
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
  if (await isProgram(path, name)) {
    await bridge.message({
      type: 'warning',
      message: "Orvandel doesn't run programs from drawings.",
      detail: `${name} is a program or a script, so it is shown in its folder instead.`,
      buttons: ['OK'],
    });
    await bridge.showItem(path);
    return;
  }
  if (far || (await mayOpen(HERE))) await bridge.openPath(path);
}
