/*
 * Importing this module is enough to put three menu builders into the shared menuParts object.
 */
import { menuParts } from '../../../canvas/menus/menu-parts.ts';
import { fillMenu, lineMenu } from './fill-and-line.ts';
import { quickShapesMenu } from './masters.tsx';

Object.assign(menuParts, { fill: fillMenu, line: lineMenu, changeShape: quickShapesMenu });
