/*
 * Makes two stencils about web sites. The conceptual one turns a table of pages into masters that
 * are all drawn by the `webPage` generator, and adds a frame for groups and a connector for
 * navigation. The site map is a list of icons with captions, built by `captionedIcons` from names
 * and search words.
 */
import { genGeom, makeLineMaster, makeMaster, presetGeom } from '../../../core/catalogue/master.ts';
import type { Master } from '../../../core/types/index.ts';
import { captionedIcons } from '../captioned-icon.ts';
import { keywords } from '../master-parts.ts';

/** Keys, names, what is drawn when it isn't called like the key, and further search words. */
const PAGES: [key: string, name: string, draws?: string, further?: string][] = [
  ['home', 'Home Page', 'home', 'start index'],
  ['page', 'Web Page'],
  ['form', 'Form', 'form', 'input'],
  ['search', 'Search'],
  ['results', 'Search Results'],
  ['gallery', 'Gallery', 'gallery', 'photos images'],
  ['video', 'Video Page', 'video', 'media'],
  ['cart', 'Shopping Cart', 'cart', 'store checkout'],
  ['checkout', 'Checkout', 'checkout', 'payment'],
  ['login', 'Sign-in Page', 'login', 'login account'],
  ['account', 'Account', 'account', 'profile'],
  ['article', 'Article', 'article', 'news story'],
  ['blog', 'Blog', 'blog', 'posts'],
  ['contact', 'Contact', 'contact', 'email'],
  ['about', 'About', 'about', 'company'],
  ['map', 'Location', 'map', 'directions'],
  ['faq', 'FAQ', 'faq', 'questions help'],
  ['help', 'Help', 'help', 'support'],
  ['download', 'Download', 'download', 'file'],
  ['calendar', 'Events', 'calendar', 'calendar schedule'],
  ['forum', 'Forum', 'forum', 'community discussion'],
  ['dashboard', 'Dashboard', 'dashboard', 'admin reports'],
  ['error', 'Error Page', 'error', '404 not found'],
  ['sitemap', 'Site Map Page', 'sitemap', 'index'],
];

/**
 * A page without a third entry is drawn by its key, because the default of `kind` steps in for
 * undefined: `results` draws `results`. Further search words need that third entry in front of
 * them, which is why many rows repeat their key. The name serves as the text and goes into the
 * search words too. The group comes with a dashed line and a pale fill, which sets it off from the
 * white pages.
 */
export const conceptualWebSite = (): Master[] => [
  ...PAGES.map(([key, name, kind = key, further]) =>
    makeMaster(`web.${key}`, name, genGeom('webPage', { kind }), 0.75, 0.95, {
      kw: keywords('web site page conceptual map', name, further),
      text: name,
      quick: { c: 0, s: 0 },
      style: {
        fill: { type: 'solid', color: '#ffffff' },
        line: { color: '#5c6370', weight: 0.75 },
        char: { size: 9, color: '@dk1' },
        block: { vAlign: 'top', marginT: 2 },
      },
    }),
  ),
  makeMaster('web.group', 'Page Group', presetGeom('roundRect'), 3, 2, {
    kw: 'web site section group area',
    text: 'Section',
    adj: { adj: 8000 },
    quick: { c: 0, s: 0 },
    style: {
      fill: { type: 'solid', color: '#f4f6fa' },
      line: { color: '#9aa3af', weight: 0.75, pattern: 2 },
      char: { size: 10, bold: true, color: '@dk2' },
      block: { vAlign: 'top' },
    },
  }),
  makeLineMaster('web.navLink', 'Navigation Link', 1.5, {
    kw: 'web site link navigation connector',
    conn: { route: 'rightAngle', dynamic: true },
    style: { line: { color: '#5c6370', weight: 0.75, endArrow: 4 } },
  }),
];

/**
 * In each row the icon to draw comes first, then the name, then further search words, which may be
 * left out as for the spreadsheet. The icon has to be one that `iconGeometry` knows, as an unknown
 * name yields a substitute figure instead of an error. Colour and sizes are given once for the
 * whole stencil.
 */
export const webSiteMap = (): Master[] =>
  captionedIcons({ prefix: 'sitemap', words: 'web site map file link', size: 0.6, color: '#5c6370', charSize: 8 }, [
    ['FileCode', 'HTML Page', 'html'],
    ['FileCode2', 'Script', 'javascript js'],
    ['FileType', 'Style Sheet', 'css'],
    ['FileImage', 'Image', 'picture png jpg'],
    ['FileVideo', 'Video File', 'media'],
    ['FileAudio', 'Audio File', 'sound mp3'],
    ['FileText', 'Document', 'pdf'],
    ['FileSpreadsheet', 'Spreadsheet'],
    ['FileArchive', 'Archive', 'zip'],
    ['FileQuestion', 'Unknown File'],
    ['Folder', 'Folder', 'directory'],
    ['Link', 'Link', 'url hyperlink'],
    ['Unlink', 'Broken Link', 'error 404'],
    ['ExternalLink', 'External Link', 'outside'],
    ['Mail', 'Email Link', 'mailto'],
    ['Globe', 'Web Site', 'domain'],
    ['Server', 'Web Server', 'host'],
    ['Rss', 'Feed', 'rss atom'],
    ['Lock', 'Secure Page', 'https ssl'],
    ['Database', 'Database Page', 'dynamic'],
  ]);
