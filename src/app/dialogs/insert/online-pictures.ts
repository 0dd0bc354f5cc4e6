/*
 * Finds openly licensed pictures at two public services and brings their different answers into
 * one form. Requests go through the host's bridge. Nothing in an answer is taken for granted: each
 * value passes through `text` or `record`, so a missing or odd one becomes empty instead of
 * causing an error.
 */
import { bridge } from '../../lib/bridge.ts';
import { isRecord } from '../../lib/untrusted.ts';

/** An openly licensed picture on the web. All texts are plain. */
export interface OnlinePicture {
  title: string;
  /** Address of its thumbnail. */
  thumb: string;
  /** Address of the picture to insert. */
  url: string;
  /**
   * May be empty, as may the license; `credits` then leaves it out.
   */
  creator: string;
  license: string;
  /** The page to credit. */
  source: string;
}

const OPENVERSE = 'https://api.openverse.org';
const COMMONS = 'https://commons.wikimedia.org';

/**
 * Anything but a string counts as empty, so that `||` and `&&` can choose a fallback or drop a
 * part.
 */
const text = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
/**
 * An empty record for anything else lets nested values be read without a check at each level.
 */
const record = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** What a piece of markup says. Nothing in it is loaded or run. */
const plainText = (markup: unknown): string =>
  text(new DOMParser().parseFromString(text(markup), 'text/html').body.textContent).replace(/\s+/g, ' ');

/**
 * Rejects without a bridge or when the request fails. An answer that is no object becomes an empty
 * record, and so a search without results.
 */
async function ask(address: string): Promise<Record<string, unknown>> {
  if (!bridge) throw new Error('There is no network.');
  return record(await bridge.netGet(address, 'json'));
}

async function searchOpenverse(words: string): Promise<OnlinePicture[]> {
  const answer = await ask(`${OPENVERSE}/v1/images/?q=${encodeURIComponent(words)}&page_size=30&mature=false`);
  // Results without a thumbnail or an address are dropped below. A missing title becomes the words
  // searched for, and a missing page the picture's own address.
  const results = Array.isArray(answer.results) ? answer.results.map(record) : [];
  return results
    .filter(({ thumbnail, url }) => text(thumbnail) && text(url))
    .map(({ title, thumbnail, url, creator, license, license_version: version, foreign_landing_url: page }) => ({
      title: text(title) || words,
      thumb: text(thumbnail),
      url: text(url),
      creator: text(creator),
      license: text(license) && `CC ${text(license).toUpperCase()} ${text(version)}`.trim(),
      source: text(page) || text(url),
    }));
}

async function searchCommons(words: string): Promise<OnlinePicture[]> {
  const query = {
    action: 'query',
    generator: 'search',
    gsrsearch: `${words} filetype:bitmap`,
    gsrnamespace: '6',
    gsrlimit: '30',
    prop: 'imageinfo',
    iiprop: 'url|extmetadata',
    iiurlwidth: '240',
    format: 'json',
    origin: '*',
  };
  // Values are encoded one by one, so that an "&" in the search can't begin another parameter.
  const parts = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  const answer = await ask(`${COMMONS}/w/api.php?${parts.join('&')}`);
  return Object.values(record(record(answer.query).pages)).flatMap(entry => {
    const { title, imageinfo } = record(entry);
    const info = record(Array.isArray(imageinfo) ? imageinfo[0] : undefined);
    const thumb = text(info.thumburl);
    // Without a thumbnail there is nothing to show, nor an address to derive the picture's from.
    if (!thumb) return [];
    const about = record(info.extmetadata);
    // The picture is asked for at a width of 1024 by changing the size in the thumbnail's address:
    // "/240px-" becomes "/1024px-". An address without such a part stays as it is, and the
    // thumbnail itself is inserted.
    return {
      title: text(title)
        .replace(/^File:/, '')
        .replace(/\.\w+$/, ''),
      thumb,
      url: thumb.replace(/\/\d+px-/, '/1024px-'),
      creator: plainText(record(about.Artist).value),
      license: text(record(about.LicenseShortName).value),
      source: text(info.descriptionurl),
    };
  });
}

/** Asks one service and, when that finds nothing or fails, the other. */
export async function searchPictures(words: string): Promise<OnlinePicture[]> {
  // A failure here counts as nothing found. One of the second service isn't caught and reaches the
  // caller.
  const found = await searchOpenverse(words).catch(() => []);
  return found.length ? found : searchCommons(words);
}

/** Says whose picture it is, under which license and where it is from. */
export function credits({ title, creator, license, source }: OnlinePicture): string {
  // With all parts: "Cat by Ann, CC BY 4.0. Source: " and the address. Without creator and
  // license, "Cat. Source: " and the address.
  return `${title}${creator && ` by ${creator}`}${license && `, ${license}`}. Source: ${source}`;
}
