export interface ExportType {
  id: string;
  name: string;
  desc: string;
  /** Without a dot. */
  ext: string;
  icon: string;
  group: 'Drawing' | 'Graphic' | 'Other';
}

/** The types of file that `exportAs` makes, in the order in which they are offered. */
export const EXPORT_TYPES: readonly ExportType[] = [
  {
    id: 'orvandel',
    name: 'Orvandel Drawing',
    desc: 'Keeps everything exactly as you made it.',
    ext: 'orvandel',
    icon: 'file',
    group: 'Drawing',
  },
  {
    id: 'vsdx',
    name: 'Visio Drawing',
    desc: 'Opens in Microsoft Visio 2013 and later.',
    ext: 'vsdx',
    icon: 'fileImage',
    group: 'Drawing',
  },
];

export const canExport = (id: string): boolean => EXPORT_TYPES.some(type => type.id === id);
