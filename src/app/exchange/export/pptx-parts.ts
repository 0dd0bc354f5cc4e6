/*
 * Builds the XML of a presentation that is the same whatever its slides show: the master, its one
 * layout and the theme, as strings made once when the module loads. They lean on each other by
 * name: the master maps colour names such as tx1 to slots of the theme, its text styles point to
 * the theme's fonts, and the layout takes from the master what it leaves out. The ids of relations
 * used here have to agree with those that makePptx writes.
 */
import { DRAWINGML_NS, PRESENTATION_NS, RELS_NS } from '../../lib/namespaces.ts';

/** The namespaces that a part of a presentation uses. */
export const SLIDE_NAMESPACES = `xmlns:a="${DRAWINGML_NS}" xmlns:r="${RELS_NS}" xmlns:p="${PRESENTATION_NS}"`;

/** A place on a slide, in EMU. */
export const place = (x: number, y: number, w: number, h: number): string =>
  `<a:xfrm><a:off x="${x}" y="${y}"/><a:ext cx="${w}" cy="${h}"/></a:xfrm>`;

/** What every list of shapes begins with. */
export const TREE_START =
  '<p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr><a:xfrm><a:off x="0" y="0"/>' +
  '<a:ext cx="0" cy="0"/><a:chOff x="0" y="0"/><a:chExt cx="0" cy="0"/></a:xfrm></p:grpSpPr>';

/**
 * The shape has id 2, as TREE_START takes 1 for the group around it. The master passes a place as
 * `properties`; the layout passes nothing and so inherits that place.
 */
const titleHolder = (properties: string): string =>
  `<p:spTree>${TREE_START}<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title Placeholder 1"/><p:cNvSpPr><a:spLocks noGrp="1"/>` +
  `</p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr><p:spPr>${properties}</p:spPr><p:txBody><a:bodyPr/>` +
  '<a:lstStyle/><a:p><a:r><a:rPr lang="en-US"/><a:t>Title</a:t></a:r></a:p></p:txBody></p:sp></p:spTree>';

/**
 * Leaves `defRPr` and `lvl1pPr` open, so that textStyle can put the font after the fill and close
 * both. Sizes are in hundredths of a point: 3200 is 32 points.
 */
const levels = (size: number): string =>
  `<a:lvl1pPr><a:defRPr sz="${size}"><a:solidFill><a:schemeClr val="tx1"/></a:solidFill>`;

/**
 * `font` is "mj" or "mn", so "+mj-lt" names the theme's major Latin font, here Calibri Light.
 */
const textStyle = (name: string, size: number, font: string): string =>
  `<p:${name}>${levels(size)}<a:latin typeface="+${font}-lt"/></a:defRPr></a:lvl1pPr></p:${name}>`;

/**
 * The layout's id is one above the 2147483648 that makePptx gives the master, since masters and
 * layouts share one range of ids. Its rId1 must stay the layout in the master's relations.
 */
export const SLIDE_MASTER =
  `<p:sldMaster ${SLIDE_NAMESPACES}><p:cSld><p:bg><p:bgRef idx="1001"><a:schemeClr val="bg1"/></p:bgRef></p:bg>` +
  `${titleHolder(`${place(838_200, 365_125, 10_515_600, 1_325_563)}<a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`)}</p:cSld>` +
  '<p:clrMap bg1="lt1" tx1="dk1" bg2="lt2" tx2="dk2" accent1="accent1" accent2="accent2" accent3="accent3"' +
  ' accent4="accent4" accent5="accent5" accent6="accent6" hlink="hlink" folHlink="folHlink"/>' +
  '<p:sldLayoutIdLst><p:sldLayoutId id="2147483649" r:id="rId1"/></p:sldLayoutIdLst><p:txStyles>' +
  `${textStyle('titleStyle', 3200, 'mj')}${textStyle('bodyStyle', 2000, 'mn')}${textStyle('otherStyle', 1800, 'mn')}` +
  '</p:txStyles></p:sldMaster>';

/**
 * The type "titleOnly" fits its one placeholder; a slide's title finds its counterpart by the same
 * type "title".
 */
export const SLIDE_LAYOUT =
  `<p:sldLayout ${SLIDE_NAMESPACES} type="titleOnly" preserve="1"><p:cSld name="Title Only">${titleHolder('')}</p:cSld>` +
  '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sldLayout>';

/**
 * The format wants the slots in this order, so entries can't be sorted or left out.
 */
const COLORS: readonly (readonly [slot: string, color: string])[] = [
  ['dk1', '000000'],
  ['lt1', 'FFFFFF'],
  ['dk2', '44546A'],
  ['lt2', 'E7E6E6'],
  ['accent1', '4472C4'],
  ['accent2', 'ED7D31'],
  ['accent3', 'A5A5A5'],
  ['accent4', 'FFC000'],
  ['accent5', '5B9BD5'],
  ['accent6', '70AD47'],
  ['hlink', '0563C1'],
  ['folHlink', '954F72'],
];

const font = (kind: string, name: string): string =>
  `<a:${kind}Font><a:latin typeface="${name}"/><a:ea typeface=""/><a:cs typeface=""/></a:${kind}Font>`;

/**
 * phClr stands for the colour of the shape that uses the style, so one fill serves all accents.
 */
const FILL = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
/** A theme has three of each: subtle, moderate and intense. */
const three = (list: string, one: string): string => `<a:${list}>${one.repeat(3)}</a:${list}>`;

export const SLIDE_THEME =
  `<a:theme xmlns:a="${DRAWINGML_NS}" name="Orvandel"><a:themeElements><a:clrScheme name="Office">` +
  `${COLORS.map(([slot, color]) => `<a:${slot}><a:srgbClr val="${color}"/></a:${slot}>`).join('')}</a:clrScheme>` +
  `<a:fontScheme name="Office">${font('major', 'Calibri Light')}${font('minor', 'Calibri')}</a:fontScheme>` +
  `<a:fmtScheme name="Office">${three('fillStyleLst', FILL)}${three('lnStyleLst', `<a:ln w="6350">${FILL}</a:ln>`)}` +
  `${three('effectStyleLst', '<a:effectStyle><a:effectLst/></a:effectStyle>')}${three('bgFillStyleLst', FILL)}` +
  '</a:fmtScheme></a:themeElements></a:theme>';
