import { hasFont } from '../../core/text/installed.ts';

export interface NamedFont {
  font: string;
  /** The name is that of a bold or an italic face. */
  bold: boolean;
  italic: boolean;
}

/** Printing programs name single faces, such as "Arial-BoldMT" and "TimesNewRomanPSMT". */
const FACE = /^([A-Z][A-Za-z\d]*?)(?:PS)?(?:-([A-Za-z]+?))?(?:PS)?(?:MT)?$/;

function faceIn(name: string): NamedFont {
  const [, family = name, face = ''] = (/MT$|-/.test(name) && FACE.exec(name)) || [];
  return {
    font: family === name ? name : family.replace(/([a-z])([A-Z])/g, '$1 $2'),
    bold: /bold|black|heavy/i.test(face),
    italic: /italic|oblique/i.test(face),
  };
}

const GENERIC = /^(serif|sans-serif|monospace|cursive|fantasy|math|(system-)?ui\b.*)$/i;

/** The font that a list of families means: as in web engines the first that there is, or the first if there is none. */
export function namedFont(families: string): NamedFont {
  const named = families.split(',').map(name => faceIn(name.replace(/["']/g, '').trim()));
  return named.find(({ font }) => !GENERIC.test(font) && hasFont(font)) ?? named[0]!;
}
