import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Handle } from './requests.ts';
import { powershell } from './shell/run.ts';

/** Milliseconds that the metafile's way to the clipboard may take, and that its file stays for the system to read. */
const EMF_CLIP_TIMEOUT = 20_000;
const EMF_TEMP_LIFETIME = 60_000;

const PUT_METAFILE = `
Add-Type -AssemblyName System.Windows.Forms
Add-Type -TypeDefinition @'
using System;
using System.Runtime.InteropServices;
using System.Threading;
public static class OvEmfClip {
  [DllImport("gdi32.dll", CharSet = CharSet.Unicode)] static extern IntPtr GetEnhMetaFile(string path);
  [DllImport("gdi32.dll")] static extern bool DeleteEnhMetaFile(IntPtr metafile);
  [DllImport("user32.dll")] static extern bool OpenClipboard(IntPtr owner);
  [DllImport("user32.dll")] static extern bool EmptyClipboard();
  [DllImport("user32.dll")] static extern IntPtr SetClipboardData(uint format, IntPtr data);
  [DllImport("user32.dll")] static extern bool CloseClipboard();
  public static bool Put(string path, IntPtr owner) {
    IntPtr metafile = GetEnhMetaFile(path);
    if (metafile == IntPtr.Zero) return false;
    bool open = false;
    for (int i = 0; i < 20 && !(open = OpenClipboard(owner)); i++) Thread.Sleep(50);
    if (!open) { DeleteEnhMetaFile(metafile); return false; }
    try {
      EmptyClipboard();
      if (SetClipboardData(14, metafile) != IntPtr.Zero) return true;
      DeleteEnhMetaFile(metafile);
      return false;
    } finally { CloseClipboard(); }
  }
}
'@
$owner = New-Object System.Windows.Forms.Form
if ([OvEmfClip]::Put($env:ORVANDEL_EMF, $owner.Handle)) { exit 0 }
exit 1
`;

/**
 * The clipboard's share of the host; pages read and write it themselves. Here lie the shapes that were copied last, for
 * systems that keep only their text, and the way of a metafile to the clipboard of Windows.
 */
export function handleClipboard(handle: Handle): void {
  let lastClip: { shapes: string; text: string } | null = null;
  let metafiles = 0;

  handle('clip:remember', (_window, clip: typeof lastClip) => {
    lastClip = clip;
  });
  handle('clip:recall', (_window, text: string) => (lastClip?.text === text ? lastClip.shapes : null));
  handle('clip:writeEmf', async (_window, bytes: unknown) => {
    if (process.platform !== 'win32' || !(bytes instanceof Uint8Array)) return false;
    const path = join(tmpdir(), `orvandel-clip-${process.pid}-${Date.now()}-${++metafiles}.emf`);
    try {
      await writeFile(path, bytes);
      return (await powershell(PUT_METAFILE, { ORVANDEL_EMF: path }, EMF_CLIP_TIMEOUT)).code === 0;
    } catch {
      return false;
    } finally {
      lastClip = null;
      setTimeout(() => rm(path, { force: true }).catch(() => {}), EMF_TEMP_LIFETIME).unref();
    }
  });
}
