import type { Hyperlink, Shape } from '../core/types/index.ts';
import type { RenderContext } from './context.ts';

/** The hyperlink that is followed when none is chosen. */
export const defaultLink = ({ links }: Shape): Hyperlink | undefined =>
  links?.find(link => link.isDefault) ?? links?.[0];

/** Whether an address would run script, or open a page made up by the document. Browsers skip blanks and line ends. */
function isUnsafeAddress(address: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what is skipped
  return /^(?:javascript|vbscript|data|blob):/i.test(address.replace(/[\u0000-\u0020]/g, ''));
}

/** Where a shape's hyperlink leads: an address, or a page of the drawing. Nothing without a safe target. */
export function linkTarget(
  shape: Shape,
  pageHref: RenderContext['pageHref'],
): { href: string; external: boolean } | undefined {
  const link = defaultLink(shape);
  if (!link) return undefined;
  const { address } = link;
  const href = address ? (/^www\./i.test(address) ? `https://${address}` : address) : link.sub && pageHref?.(link.sub);
  return href && !isUnsafeAddress(href) ? { href, external: Boolean(address) } : undefined;
}
