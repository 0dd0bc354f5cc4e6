/*
 * Importing it is enough: pageEmf fills its slot and serves exports as 'emf'.
 */
import { slots } from '../../core/slots.ts';
import { currentPage, registerExport } from '../export/export-types.ts';
import { pageEmf } from './page-emf.ts';

slots.pageEmf = pageEmf;

registerExport('emf', { shows: currentPage, write: ({ doc, page, area }) => pageEmf(doc, page, area) });
