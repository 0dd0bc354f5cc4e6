import { readers } from './readers.ts';
import { importVisio } from './visio/import-visio.ts';

const TEMPLATES = new Set(['vstx', 'vstm', 'vst', 'vtx']);

// Visio files come in many forms and under many names, so this reader takes what no other did.
readers.add(
  {
    takes: () => true,
    read({ bytes, name, ext }) {
      const { doc, warnings, kind } = importVisio(bytes, name);
      return { doc, warnings, format: 'vsdx', asCopy: kind === 'template' || TEMPLATES.has(ext) };
    },
  },
  'last',
);
