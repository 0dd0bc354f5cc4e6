/*
 * Works by being loaded: it registers two export formats that share one way of drawing the current
 * page, and puts the SVG import into a slot, where other code can reach it.
 */
import { slots } from '../../core/slots.ts';
import { bytesOfText, gzip } from '../../lib/zip.ts';
import { svgFile } from '../../render/svg-file.ts';
import { currentPage, type ExportJob, registerExport } from '../export/export-types.ts';
import { svgToShapes } from './svg-to-shapes.ts';

const drawn = ({ doc, page, area }: ExportJob): Promise<string> =>
  svgFile(doc, page, { ...area, prefix: 'c-', links: true, meta: true });

registerExport('svg', { onePage: true, shows: currentPage, write: drawn });
registerExport('svgz', { onePage: true, shows: currentPage, write: async job => gzip(bytesOfText(await drawn(job))) });

slots.svgToShapes = svgToShapes;
