import { iconGeometry } from '../../core/catalogue/icon.ts';
import { type MasterOptions, makeMaster } from '../../core/catalogue/master.ts';
import type { ColorRef, Master } from '../../core/types/index.ts';
import { iconStyle, keywords } from './master-parts.ts';

interface Look {
  prefix: string;
  words: string;
  /** Both sides. */
  size: number;
  color: ColorRef;
  charSize?: number;
  /** Ids are icon names in lower case unless this is true. */
  keepsCase?: boolean;
  data?: () => Master['data'];
}

/** Line icons whose names stand below them and may be wider: rows of icon, name and further search words. */
export const captionedIcons = (
  { prefix, words, size, color, charSize = 9, keepsCase, data }: Look,
  rows: [icon: string, name: string, further?: string][],
): Master[] =>
  rows.map(([icon, name, further]) => {
    const options: MasterOptions = {
      kw: keywords(words, name, further),
      text: name,
      textRect: [-0.6, 1.02, 1.6, 1.45],
      style: iconStyle(color, charSize),
      beh: { keepAspect: true },
      ...(data && { data: data() }),
    };
    return makeMaster(
      `${prefix}.${keepsCase ? icon : icon.toLowerCase()}`,
      name,
      iconGeometry(icon),
      size,
      size,
      options,
    );
  });
