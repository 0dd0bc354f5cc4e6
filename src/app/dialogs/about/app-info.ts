import { useEffect, useState } from 'preact/hooks';
import type { AppInfo } from '../../../../host/bridge.ts';
import { bridge } from '../../lib/bridge.ts';
import { RELEASES } from './releases.ts';

/** What the host says of the program. The version is known before it answers. */
export function useAppInfo(): Partial<AppInfo> & { version: string } {
  const [info, setInfo] = useState<Partial<AppInfo>>({});
  useEffect(() => {
    bridge?.info().then(setInfo, () => undefined);
  }, []);
  return { version: RELEASES[0].version, ...info };
}
