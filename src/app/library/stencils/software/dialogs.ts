/*
 * Provides wireframe dialogs and the frames of devices to draw them in. Dialogs come from the
 * shared control factory, which picks the drawing by kind. Device frames are drawn here from paths
 * and go straight to makeMaster.
 */
import { makeMaster, pathGeom } from '../../../core/catalogue/master.ts';
import type { Geom, Master } from '../../../core/types/index.ts';
import { wireframeControls } from './wireframe-control.ts';

/**
 * Device writes the same wfd prefix by hand, so keys should differ between the two groups.
 */
const control = wireframeControls('wfd', 'wireframe ui mockup dialog window');

/**
 * Narrows the factory's options to the title text. The kind may differ from the key, as with
 * 'message' and 'messageBox'.
 */
const dialog = (key: string, name: string, kind: string, w: number, h: number, text: string): Master =>
  control(key, name, kind, w, h, { text });

/**
 * All frames get the same look and opt out of automatic connecting.
 */
const device = (key: string, name: string, geom: Geom, w: number, h: number, kw: string): Master =>
  makeMaster(`wfd.${key}`, name, geom, w, h, {
    kw,
    style: {
      fill: { type: 'solid', color: '#ffffff' },
      line: { color: '#5c6370', weight: 1.25 },
      char: { color: '@dk1' },
    },
    beh: { noAutoConnect: true },
  });

/**
 * Each frame's grid keeps the proportions of its size, or corners would turn oval: the tablet's 60
 * by 80 over 4.5 by 6 is 13.33 units to the inch both ways. The screens are paths without a fill,
 * drawn as outlines over the filled body.
 */
export const dialogs = (): Master[] => [
  dialog('dialog', 'Dialog', 'dialog', 3.6, 2.2, 'Dialog Title'),
  dialog('message', 'Message Box', 'messageBox', 3.4, 1.5, 'Message'),
  dialog('confirm', 'Confirmation', 'confirm', 3.4, 1.5, 'Confirm'),
  dialog('error', 'Error Message', 'errorDlg', 3.4, 1.5, 'Error'),
  dialog('wizard', 'Wizard', 'wizard', 4.6, 3, 'Setup Wizard'),
  dialog('login', 'Sign-in Dialog', 'login', 2.6, 2.4, 'Sign in'),
  dialog('progress', 'Progress Dialog', 'progressDlg', 3.4, 1.4, 'Copying files'),
  dialog('file', 'Open File Dialog', 'fileDlg', 4.6, 3, 'Open'),
  dialog('props', 'Properties Dialog', 'propsDlg', 3.6, 2.8, 'Properties'),
  dialog('settings', 'Settings Dialog', 'settingsDlg', 3.6, 2.2, 'Settings'),
  dialog('about', 'About Box', 'aboutDlg', 3, 2.3, 'About'),
  dialog('print', 'Print Dialog', 'printDlg', 4.2, 2.8, 'Print'),
  device(
    'tabletFrame',
    'Tablet Frame',
    pathGeom(
      60,
      80,
      'M5 0H55A5 5 0 0 1 60 5V75A5 5 0 0 1 55 80H5A5 5 0 0 1 0 75V5A5 5 0 0 1 5 0Z',
      { d: 'M3 5H57V73H3Z', fill: false },
      'M27 76.5H33',
    ),
    4.5,
    6,
    'wireframe tablet ipad frame device',
  ),
  device(
    'watchFrame',
    'Watch Frame',
    pathGeom(
      30,
      40,
      'M8 0H22V5H8Z',
      'M8 35H22V40H8Z',
      'M5 5H25A5 5 0 0 1 30 10V30A5 5 0 0 1 25 35H5A5 5 0 0 1 0 30V10A5 5 0 0 1 5 5Z',
      { d: 'M3 8H27V32H3Z', fill: false },
    ),
    1.2,
    1.6,
    'wireframe smartwatch watch frame device',
  ),
  device(
    'laptopFrame',
    'Laptop Frame',
    pathGeom(100, 66, 'M8 0H92V58H8Z', { d: 'M11 3H89V55H11Z', fill: false }, 'M0 58H100L96 66H4Z'),
    6,
    4,
    'wireframe laptop frame device desktop',
  ),
];
