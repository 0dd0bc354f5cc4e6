/*
 * Builds two sets of captioned icons: network locations and directory objects. Both hand
 * captionedIcons a shared setup and rows of icon name, label and optional search words. The domain
 * is the exception, a triangle made directly with its own path, text area and connection points,
 * placed ahead of the directory's icons.
 */
import { makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { captionedIcons } from '../captioned-icon.ts';
import { equipmentData } from './equipment-data.ts';

/**
 * Locations carry the equipment data fields, passed as a function; the directory objects below are
 * given none.
 */
export const networkLocations = (): Master[] =>
  captionedIcons(
    {
      prefix: 'netloc',
      words: 'network location site place',
      size: 0.8,
      color: '@var',
      keepsCase: true,
      data: equipmentData,
    },
    [
      ['Building2', 'Headquarters', 'office'],
      ['Building', 'Branch Office'],
      ['House', 'Home Office', 'remote'],
      ['Factory', 'Factory', 'plant'],
      ['Warehouse', 'Warehouse'],
      ['School', 'Campus', 'school university'],
      ['Hospital', 'Hospital'],
      ['Hotel', 'Hotel'],
      ['Store', 'Store', 'retail'],
      ['Landmark', 'Government', 'city'],
      ['Server', 'Data Center'],
      ['Cloud', 'Cloud'],
      ['Globe', 'Internet'],
      ['Satellite', 'Satellite Link'],
    ],
  );

/**
 * The domain's side points lie on the slanted edges, not on the box. At half height, 9 of 18, the
 * edges are at x 5 and 15 of 20, which gives 0.25 and 0.75. The text area is wider than the
 * triangle, 1.8 × 0.8 = 1.44, and runs from 1 to 1.4 of the height. The lower point at 1.333 falls
 * inside that band, so moving the text means moving this point as well.
 */
export const directoryObjects = (): Master[] => [
  makeMaster('dir.domain', 'Domain', pathGeom(20, 18, 'M10 0L20 18H0Z'), 0.8, 0.7, {
    kw: 'directory domain active tree',
    text: 'Domain',
    quick: { c: 1, s: 3 },
    textRect: [-0.4, 1, 1.4, 1.4],
    style: { char: { size: 9, color: '@dk1' }, block: { vAlign: 'top' } },
    conns: [
      { x: 0.5, y: 0, dir: { x: 0, y: -1 } },
      { x: 0.75, y: 0.5, dir: { x: 1, y: 0 } },
      // Below the name.
      { x: 0.5, y: 1.333, dir: { x: 0, y: 1 } },
      { x: 0.25, y: 0.5, dir: { x: -1, y: 0 } },
    ],
  }),
  ...captionedIcons({ prefix: 'dir', words: 'directory active ldap domain object', size: 0.7, color: '@accent1' }, [
    ['Folder', 'Organizational Unit', 'ou'],
    ['User', 'User'],
    ['Users', 'Group'],
    ['Monitor', 'Computer'],
    ['Printer', 'Printer'],
    ['FolderOpen', 'Shared Folder'],
    ['Contact', 'Contact'],
    ['MapPin', 'Site'],
    ['Link', 'Site Link'],
    ['Network', 'Subnet'],
    ['Server', 'Server'],
    ['ServerCog', 'Domain Controller'],
    ['TreePine', 'Tree'],
    ['Trees', 'Forest'],
    ['ScrollText', 'Group Policy'],
    ['Box', 'Container'],
    ['BookUser', 'Address Book'],
    ['FileBadge', 'Certificate'],
    ['KeyRound', 'Credential'],
    ['Shield', 'Security Group'],
    ['Mail', 'Mailbox'],
    ['Database', 'Directory Database'],
    ['Globe', 'DNS Zone'],
    ['Fingerprint', 'Identity'],
  ]),
];
