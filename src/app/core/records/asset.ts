import type { Asset } from '../types/index.ts';
import { type Kind, or, record, text } from './kind.ts';

/** Nothing is fetched from elsewhere to show a picture. */
const dataAddress: Kind<string> = value => (typeof value === 'string' && /^(data:|$)/i.test(value) ? value : undefined);

export const assetRecord = record<Asset>(
  { mime: or(text, () => ''), data: dataAddress },
  { name: text, source: dataAddress },
);
