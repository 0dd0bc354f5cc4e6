import { slots } from '../../core/slots.ts';
import { bytesOfText, gzip } from '../../lib/zip.ts';
import { svgFile } from '../../render/svg-file.ts';
import { type ExportJob, registerExport } from '../export/export-types.ts';
import { svgToShapes } from './svg-to-shapes.ts';

const drawn = ({ doc, page, area }: ExportJob): Promise<string> =>
  svgFile(doc, page, { ...area, prefix: 'c-', links: true, meta: true });

registerExport('svg', { onePage: true, write: drawn });
registerExport('svgz', { onePage: true, write: async job => gzip(bytesOfText(await drawn(job))) });

slots.svgToShapes = svgToShapes;
