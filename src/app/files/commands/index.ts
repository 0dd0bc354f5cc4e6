import { slots } from '../../core/slots.ts';
import { openPath } from './open.ts';

slots.openPath = path => openPath(path);
