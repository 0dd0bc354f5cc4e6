import { makeDataField } from '../../core/catalogue/master.ts';
import type { DataField } from '../../core/types/index.ts';

/** Shape data that is shown in the fields of a printed form, by their captions. */
export const formFields = (...captions: string[]): DataField[] =>
  captions.map(caption => makeDataField(caption.replace(/\W/g, ''), caption));

/** What a title block holds besides the title. */
export const titleBlockFields = (): DataField[] =>
  formFields('Company', 'Project', 'Drawing No.', 'Scale', 'Date', 'Drawn By', 'Sheet');
