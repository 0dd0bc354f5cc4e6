import type { Hyperlink, Shape } from '../core/types/index.ts';
import { mailLink } from '../lib/mail-link.ts';
import type { RenderContext } from './context.ts';

/** The hyperlink that is followed when none is chosen. */
export const defaultLink = ({ links }: Shape): Hyperlink | undefined =>
  links?.find(link => link.isDefault) ?? links?.[0];

/** Whether an address would run script, or open a page made up by the document. Browsers skip blanks and line ends. */
function isUnsafeAddress(address: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what is skipped
  return /^(?:javascript|vbscript|data|blob):/i.test(address.replace(/[\u0000-\u0020]/g, ''));
}

/** Whether an address names a file on the computer or in its network. */
export const isFileAddress = (address: string): boolean => /^(?:[a-z]:[\\/]|\\\\|file:|\/)/i.test(address);

/** A name with points, as web sites have it, and perhaps a place there. */
const SITE = /^(?:[\p{L}\d][\p{L}\d-]*\.)+(?<end>\p{L}{2,})(?::\d+)?(?:[/?#]|$)/iu;
/** A device in the network: its number, or its name with a port. */
const NUMBER = /^(?:(?:25[0-5]|2[0-4]\d|1?\d?\d)(?:\.|(?![.\d]))){4}(?::\d+)?(?:[/?#]|$)/;
const WITH_PORT = /^(?<host>[\p{L}\d][\p{L}\d.-]+):(?<port>\d{2,5})(?:[/?#]|$)/iu;
/** What else stands before a colon and digits. */
const SCHEMES = new Set(
  'tel sms mms fax sip sips callto skype mailto urn geo data blob javascript vbscript'.split(' '),
);
const MAIL = /^[^\s/@:]+@[^\s/@:]+\.\p{L}{2,}$/u;

/** Endings of files that drawings link to; "plan.pdf" is no web site. */
const FILE_ENDINGS = new Set(
  'pdf doc docx docm rtf odt txt md csv xls xlsx xlsm ods ppt pptx odp vsd vsdx vsdm vdx htm html xml json zip png jpg jpeg gif svg bmp tif tiff emf wmf dwg dxf mp4 mov avi mp3 msg eml'.split(
    ' ',
  ),
);

/** Whether an address names a device in the network without saying how it is reached. */
function isDevice(address: string): boolean {
  const host = WITH_PORT.exec(address)?.groups?.host?.toLowerCase();
  return NUMBER.test(address) || (host !== undefined && !SCHEMES.has(host));
}

/** An address as it is meant: people leave out how web pages and mailboxes are reached. */
export function wholeAddress(typed: string): string {
  const address = typed.trim();
  if (MAIL.test(address)) return mailLink(`mailto:${address}`);
  const end = SITE.exec(address)?.groups?.end?.toLowerCase();
  if (end && !FILE_ENDINGS.has(end)) return `https://${address}`;
  // Devices seldom have a certificate, except at the ports for that.
  if (isDevice(address)) return `${/^[^/?#]*443(?:[/?#]|$)/.test(address) ? 'https' : 'http'}://${address}`;
  return mailLink(address);
}

/** Whether an address says neither where it begins nor how it is reached, as "plans/floor.pdf". */
export const isRelative = (address: string): boolean =>
  !isFileAddress(address) && (isDevice(address.trim()) || !/^[a-z][a-z\d+.-]*:/i.test(address));

/** The page of this drawing that a link names. Behind the address of a file stands a place in that one. */
export function ownPlace({ sub, address = '' }: Pick<Hyperlink, 'sub' | 'address'>): string | undefined {
  const isInFile = Boolean(address.trim()) && (isFileAddress(address.trim()) || isRelative(wholeAddress(address)));
  return isInFile ? undefined : sub;
}

/** The path of a file as an address that leads there from anywhere. */
function fileHref(path: string): string {
  if (/^file:/i.test(path)) return path;
  const parts = path.replaceAll('\\', '/').split('/').map(encodeURIComponent);
  const whole = parts.join('/').replace(/^([a-z])%3A/i, '/$1:');
  return whole.startsWith('//') ? `file:${whole}` : `file://${whole}`;
}

/**
 * Where a shape's hyperlink leads, as a click in the editor does: to a page of the drawing, else to an address or a file.
 * Nothing without a safe target.
 */
export function linkTarget(
  shape: Shape,
  pageHref: RenderContext['pageHref'],
): { href: string; external: boolean } | undefined {
  const link = defaultLink(shape);
  const sub = link && ownPlace(link);
  const page = sub && pageHref?.(sub);
  if (page) return { href: page, external: false };
  const whole = wholeAddress(link?.address ?? '');
  const href = isFileAddress(whole) ? fileHref(whole) : whole;
  return href && !isUnsafeAddress(href) ? { href, external: true } : undefined;
}
