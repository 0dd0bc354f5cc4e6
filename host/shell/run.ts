import { spawn } from 'node:child_process';

export interface Ended {
  /** -1 when the program could not be started. */
  code: number;
  output: string;
  errors: string;
}

/** Runs a program of the system to its end; never fails. `timeout` in milliseconds. */
export function run(
  program: string,
  args: string[],
  options: { env?: Record<string, string>; timeout?: number } = {},
): Promise<Ended> {
  return new Promise(done => {
    const child = spawn(program, args, {
      env: { ...process.env, ...options.env },
      timeout: options.timeout,
      killSignal: 'SIGKILL',
      windowsHide: true,
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    const texts = { output: '', errors: '' };
    child.stdout.setEncoding('utf8').on('data', part => {
      texts.output += part;
    });
    child.stderr.setEncoding('utf8').on('data', part => {
      texts.errors += part;
    });
    // A dialog of the system would stay when this process ends.
    const end = () => child.kill();
    process.once('exit', end);
    const finish = (ended: Ended) => {
      process.off('exit', end);
      done(ended);
    };
    child.on('error', error => finish({ code: -1, output: '', errors: error.message }));
    child.on('close', code => finish({ code: code ?? 1, ...texts }));
  });
}

/** Starts a program that may stay open; gives its exit code, or 0 once it has run for three seconds. */
export function launch(program: string, args: string[]): Promise<number> {
  return new Promise(done => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
    child.unref();
    setTimeout(done, 3000, 0).unref();
    child.on('error', () => done(-1));
    child.on('exit', code => done(code ?? 1));
  });
}

/**
 * Runs a PowerShell script. What comes from outside goes into `env`, never into the script. A script that fails ends with
 * 1 and its reason: PowerShell itself would go on after most failures, and tell them as XML.
 */
export async function powershell(script: string, env: Record<string, string> = {}, timeout?: number): Promise<Ended> {
  const whole = `
$ErrorActionPreference = 'Stop'
try { [Console]::OutputEncoding = New-Object Text.UTF8Encoding $false } catch { }
try {
${script}
} catch {
  $_.Exception.Message
  exit 1
}`;
  const code = Buffer.from(whole, 'utf16le').toString('base64');
  const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-STA', '-EncodedCommand', code];
  const ended = await run('powershell.exe', args, { env, timeout });
  return { ...ended, errors: ended.code === 0 ? '' : ended.output.trim() };
}
