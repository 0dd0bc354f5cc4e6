/*
 * Makes the masters of the network diagram symbols. Each row of the list goes through one helper,
 * which supplies a size, search words, lettering and equipment fields, and lets the row replace
 * what differs. A symbol's id and its drawing are separate, so several masters can share one
 * figure.
 */
import { genGeom, type MasterOptions, makeMaster } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { keywords } from '../master-parts.ts';
import { equipmentData } from './equipment-data.ts';

interface Options extends MasterOptions {
  /** What is drawn, when it isn't called as the master is. */
  draws?: string;
  /** Further search words. */
  further?: string;
}

/**
 * A row without a size gets 0.8 by 0.8.
 */
function symbol(key: string, name: string, [w, h] = [0.8, 0.8], options: Options = {}): Master {
  // `draws` and `further` are taken out here so that only real master options are passed on.
  const { draws = key, further, ...more } = options;
  // `more` is spread last and replaces whole entries, without merging: the `kw` of 'vpnSym'
  // displaces the built search words, and a `style` given here would drop the size, color and
  // alignment above.
  return makeMaster(`netsym.${key}`, name, genGeom('netSymbol', { kind: draws }), w, h, {
    kw: keywords('network symbol diagram', name, further),
    quick: { c: 1, s: 3 },
    style: { char: { size: 9, color: '@dk1' }, block: { vAlign: 'top', marginT: 2 } },
    data: equipmentData(),
    ...more,
  });
}

/**
 * 'wan' becomes netsym.wan but is drawn as 'cloud'; a row without `draws` needs a key that the
 * generator knows as a kind.
 */
export const networkSymbols = (): Master[] => [
  symbol('router', 'Router', [0.9, 0.6]),
  symbol('switch', 'Switch', [0.9, 0.6]),
  symbol('mlswitch', 'Multilayer Switch'),
  symbol('hub', 'Hub', [0.9, 0.6]),
  symbol('bridge', 'Bridge', [0.9, 0.6]),
  symbol('firewall', 'Firewall', [0.8, 0.6]),
  symbol('gateway', 'Gateway'),
  symbol('modem', 'Modem', [0.9, 0.6]),
  symbol('atm', 'ATM Switch'),
  symbol('server', 'Server', [0.8, 0.9]),
  symbol('ring', 'Token Ring', [1, 1]),
  symbol('bus', 'Ethernet Bus', [3, 0.2], { further: 'lan backbone' }),
  symbol('wireless', 'Wireless Signal', [0.8, 0.6], { further: 'wifi radio' }),
  symbol('cloud', 'Network Cloud', [1.4, 0.9], { further: 'wan internet' }),
  symbol('wan', 'WAN', [1.4, 0.9], { draws: 'cloud', text: 'WAN', quick: { c: 4, s: 2 } }),
  symbol('lan', 'LAN Segment', [3, 0.15], { draws: 'bus', quick: { c: 2, s: 3 } }),
  symbol('vpnSym', 'VPN Tunnel', [1, 0.5], {
    draws: 'bridge',
    quick: { c: 5, s: 3 },
    kw: 'network vpn tunnel secure',
  }),
  symbol('dmz', 'DMZ', [1, 0.6], { draws: 'firewall', text: 'DMZ', quick: { c: 2, s: 3 } }),
];
