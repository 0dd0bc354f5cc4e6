/*
 * Turns a resolved theme into the XML text of one theme part, joined from strings. Small helpers
 * make colours, fills, pens and effects, and most styles only ask for the colour of the shape that
 * uses them, so one list serves all accents. What doesn't depend on the theme is built once as the
 * module loads; the rest is worked out at each call. The lists of fills, lines, effects and fonts
 * are tied by position: the variation styles at the end pick from all four by one number, so
 * entries can't be moved or dropped in one list alone.
 */
import type { ResolvedTheme } from '../../../core/types/index.ts';
import { isHexColor, shadeColor, tintColor } from '../../../lib/color.ts';
import { DRAWINGML_NS, VISIO_THEME_NS } from '../../../lib/namespaces.ts';
import { rounded } from '../../../lib/round.ts';
import { xmlEscape } from '../../../lib/xml.ts';

/**
 * Drops the leading mark and writes capitals, so '#4472c4' gives 4472C4. Whatever isHexColor
 * refuses comes out as black instead of reaching the attribute.
 */
const digits = (color: string) => (isHexColor(color) ? color.slice(1).toUpperCase() : '000000');
const rgb = (color: string) => `<a:srgbClr val="${digits(color)}"/>`;

/** English metric units of a line of so many points. */
const emu = (points: number) => Math.max(1, Math.round(points * 12_700));

const NO_ID = '{00000000-0000-0000-0000-000000000000}';
/**
 * The braces around the id are added here, so callers pass it bare. NO_ID has its own, as it goes
 * straight into an attribute. The content is markup and isn't escaped.
 */
const extension = (id: string, content: string) => `<a:ext uri="{${id}}">${content}</a:ext>`;
const SCHEME_ID = `<vt:schemeID schemeEnum="0" schemeGUID="${NO_ID}"/>`;

/** The colour that the shape asks for, changed or not. */
const asked = (change = '', by = 0) =>
  change ? `<a:schemeClr val="phClr"><a:${change} val="${by}"/></a:schemeClr>` : '<a:schemeClr val="phClr"/>';
/**
 * Takes a colour element, as `asked` or `rgb` make it, not a string such as '#336699'.
 */
const filled = (color: string) => `<a:solidFill>${color}</a:solidFill>`;

/**
 * The width is in English metric units already, so points have to go through `emu` first. The
 * colour is an element here too.
 */
const pen = (width: number, color: string, cap = 'sq', dash = 'solid') =>
  `<a:ln w="${width}" cap="${cap}" cmpd="sng">${filled(color)}<a:prstDash val="${dash}"/></a:ln>`;

/**
 * An empty effect still takes a place in its list, which keeps the shadows after it at the fourth
 * to sixth.
 */
const NO_EFFECT = '<a:effectStyle><a:effectLst/></a:effectStyle>';
/**
 * Alpha counts thousandths of a percent, so 22_000 is 22% opaque. Lengths are metric units again:
 * a blur of 38100 is 3 points, and the distance of 25400 is 2 points, straight down.
 */
const shadow = (alpha: number) =>
  '<a:effectStyle><a:effectLst><a:outerShdw blurRad="38100" dist="25400" dir="5400000" algn="ctr" rotWithShape="0">' +
  `${asked('alpha', alpha)}</a:outerShdw></a:effectLst></a:effectStyle>`;

/**
 * Shared by the schemes for shapes and for connectors. It is built while the module loads, so
 * `asked` and `filled` must stand above it.
 */
const BACKGROUNDS = `<a:bgFillStyleLst>${[asked(), asked('tint', 95_000), asked('shade', 90_000)].map(filled).join('')}</a:bgFillStyleLst>`;

/** The part with a drawing's theme, in which shapes that name its colours and styles find them. */
export function themePart(theme: ResolvedTheme): string {
  const { def, connector, effects } = theme;
  // Escaped once for all places that name the theme; colorScheme gets it in this form and must not
  // escape it again.
  const name = xmlEscape(def.name);
  // There are six in any case, which colorScheme counts on. A missing one repeats the first: two
  // accents A and B give A, B, A, A, A, A.
  const accents = Array.from({ length: 6 }, (_, i) => theme.colors.accents[i] ?? theme.colors.accents[0] ?? '#4472c4');
  // Only the first family of the list counts, without quotes: "Open Sans", sans-serif gives Open
  // Sans. When nothing is left, it is Calibri.
  const font = xmlEscape(theme.font.split(',')[0]!.replace(/["']/g, '').trim() || 'Calibri');
  const fonts = `<a:latin typeface="${font}"/><a:ea typeface=""/><a:cs typeface=""/>`;
  // A weight of 0 counts as none and becomes 0.75 points, which is 9525 units.
  const w = emu(theme.lineWeight || 0.75);
  const fills = [
    asked('tint', 20_000),
    asked(),
    asked('shade', 75_000),
    asked(),
    asked('shade', 75_000),
    asked('shade', 50_000),
  ];
  // In the order of the fills. With a `w` of 9525 the fourth is 4763 wide and the sixth 14288. As
  // `emu` gives at least 1, half of it still rounds to 1 and no line gets a width of 0.
  const lines = [
    pen(w, asked('tint', 20_000)),
    pen(w, asked()),
    pen(w, asked('shade', 75_000)),
    pen(Math.round(w / 2), asked('shade', 58_000)),
    pen(w, asked('shade', 50_000)),
    pen(Math.round(1.5 * w), asked('shade', 50_000)),
  ];
  // Of the effects, just the sixth depends on the theme, with a shadow of 35% or 25%.
  const deepest = effects === 'bold' || effects === 'shadow' ? 35_000 : 25_000;
  const c = emu(connector.weight || 1);
  const connectorLines = [pen(c, asked(), 'rnd'), pen(c, asked(), 'rnd', 'sysDash'), pen(2 * c, asked(), 'rnd')];
  // The schema fixes the order of these elements: colours, fonts, formats, then extensions. The
  // prefix vt is declared on the root, so the extensions can use it without declaring it
  // themselves.
  return (
    '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n' +
    `<a:theme xmlns:a="${DRAWINGML_NS}" xmlns:vt="${VISIO_THEME_NS}" name="${name}"><a:themeElements>` +
    colorScheme(theme, accents, name) +
    `<a:fontScheme name="${name}"><a:majorFont>${fonts}</a:majorFont><a:minorFont>${fonts}</a:minorFont></a:fontScheme>` +
    `<a:fmtScheme name="${name}"><a:fillStyleLst>${fills.map(filled).join('')}</a:fillStyleLst>` +
    `<a:lnStyleLst>${lines.join('')}</a:lnStyleLst><a:effectStyleLst>${NO_EFFECT.repeat(3)}${shadow(22_000)}` +
    `${shadow(25_000)}${shadow(deepest)}</a:effectStyleLst>${BACKGROUNDS}</a:fmtScheme><a:extLst>` +
    extension(
      '1342405F-259F-4C95-8CDF-A9DCE2D418A2',
      `<vt:fmtConnectorScheme name="${name}"><a:fillStyleLst>${filled(asked()).repeat(3)}</a:fillStyleLst>` +
        `<a:lnStyleLst>${connectorLines.join('')}</a:lnStyleLst><a:effectStyleLst>${NO_EFFECT.repeat(3)}` +
        `</a:effectStyleLst>${BACKGROUNDS}</vt:fmtConnectorScheme>`,
    ) +
    extension('D75FF423-9257-4291-A4FE-1B2448832E17', `<vt:themeScheme>${SCHEME_ID}</vt:themeScheme>`) +
    extension('27CD58D4-7086-4B73-B2AB-7AEBE2148A8C', `<vt:fmtSchemeEx>${SCHEME_ID}</vt:fmtSchemeEx>`) +
    extension(
      'C6430689-8E98-42EC-ADBF-087148533A3F',
      `<vt:fmtConnectorSchemeEx>${SCHEME_ID}</vt:fmtConnectorSchemeEx>`,
    ) +
    extension(
      '56243398-1771-4C39-BF73-A5702A9C147F',
      `<vt:fillStyles>${'<vt:fillProps pattern="1"/>'.repeat(6)}</vt:fillStyles>`,
    ) +
    extension('6CAB99AB-0A78-4BAB-B597-526D62367CB4', lineStyles(connector)) +
    extension('EBE24D50-EC5C-4D6F-A1A3-C5F0A18B936A', FONT_STYLES) +
    extension('494CE47F-D151-47DC-95E8-85652EA8A67E', VARIATION_STYLES) +
    '</a:extLst></a:themeElements><a:objectDefaults/><a:extraClrSchemeLst/></a:theme>'
  );
}

function colorScheme({ colors, def }: ResolvedTheme, accents: readonly string[], name: string): string {
  const { dk1, lt1, dk2, lt2, hlink } = colors;
  // Entries come out in the order in which they were added, and the scheme demands this one: dark
  // and light, accents, then links.
  const slots: Record<string, string> = { dk1, lt1, dk2, lt2 };
  for (const [i, accent] of accents.entries()) slots[`accent${i + 1}`] = accent;
  Object.assign(slots, { hlink: hlink || '#0563c1', folHlink: '#954f72' });
  const list = Object.entries(slots).map(([slot, color]) => `<a:${slot}>${rgb(color)}</a:${slot}>`);
  // At least one variant is needed, as the last one stands in for those that are missing.
  const variants = def.variants.length ? def.variants : [{ name: '', color: accents[0]! }];
  // Makes four schemes whatever the theme has: with two variants, the third and fourth repeat the
  // second. A variant without a colour takes the accent at its own place.
  const schemes = [0, 1, 2, 3].map(v => {
    const own = (variants[v] ?? variants.at(-1)!).color || accents[v]!;
    const shades = [own, tintColor(own, 15), shadeColor(own, 25), tintColor(own, 60)];
    // Seven colours in all: four tones of the variant's own, then the three accents that follow
    // its place. The fourth scheme wraps around, to accents 5, 6 and 1.
    const all = [...shades, ...[1, 2, 3].map(next => accents[(v + next) % 6]!)];
    const colored = all.map((color, i) => `<vt:varColor${i + 1}>${rgb(color)}</vt:varColor${i + 1}>`);
    return `<vt:variationClrScheme${v ? '' : ' monotone="1"'}>${colored.join('')}</vt:variationClrScheme>`;
  });
  return (
    `<a:clrScheme name="${name}">${list.join('')}<a:extLst>` +
    extension('2703A3B3-D2E1-43D9-8057-6E9D74E0F44A', SCHEME_ID) +
    extension('093E89EA-6996-430E-BFF9-83A9FAAAAB73', `<vt:bkgnd>${rgb('#ffffff')}</vt:bkgnd>`) +
    extension(
      'DDD2D869-C2EF-471E-B8FA-914AFA308C9F',
      `<vt:variationClrSchemeLst>${schemes.join('')}</vt:variationClrSchemeLst>`,
    ) +
    '</a:extLst></a:clrScheme>'
  );
}

function lineStyles({ rounding = 0, arrow }: ResolvedTheme['connector']): string {
  const style = (end: number, endSize: number, pattern: number) =>
    `<vt:lineStyle><vt:lineEx rndg="${rounded(rounding, 4)}" start="0" startSize="2" end="${end}" endSize="${endSize}" ` +
    `pattern="${pattern}"/></vt:lineStyle>`;
  // The first goes without an arrow, the others end in the connector's. The rounding is part of
  // `style`, so it also reaches the seven styles for shapes below.
  const connectors = [style(0, 2, 1), style(arrow, 2, 1), style(arrow, 2, 9), style(arrow, 1, 1)];
  return (
    `<vt:lineStyles><vt:fmtConnectorSchemeLineStyles>${connectors.join('')}</vt:fmtConnectorSchemeLineStyles>` +
    `<vt:fmtSchemeLineStyles>${style(0, 2, 1).repeat(7)}</vt:fmtSchemeLineStyles></vt:lineStyles>`
  );
}

const letters = (color: string) => `<vt:fontProps style="0"><vt:color>${color}</vt:color></vt:fontProps>`;
const LIGHT = '<a:schemeClr val="lt1"/>';

/**
 * Six styles for shapes, as many as there are fills: two in the shape's colour, one darker, three
 * light for the stronger fills.
 */
const FONT_STYLES =
  `<vt:fontStylesGroup><vt:connectorFontStyles>${letters(asked('shade', 75_000)).repeat(3)}</vt:connectorFontStyles>` +
  `<vt:fontStyles>${letters(asked()).repeat(2)}${letters(asked('shade', 75_000))}${letters(LIGHT).repeat(3)}` +
  '</vt:fontStyles></vt:fontStylesGroup>';

/** How strongly a shape is decorated, with the numbers of the styles that it then has. */
const VARIATIONS: [embellishment: number, styles: number[]][] = [
  [2, [4, 3, 5, 4]],
  [1, [2, 3, 4, 3]],
  [3, [6, 4, 6, 4]],
  [2, [6, 6, 5, 3]],
];

/**
 * One number picks fill, line, effect and letters together, counted from one. So 6 means the
 * darkest fill, the widest line, the last shadow and light letters, and a number above 6 would
 * find nothing.
 */
const VARIATION_STYLES = `<vt:variationStyleSchemeLst>${VARIATIONS.map(([embellishment, styles]) => {
  const list = styles.map(n => `<vt:varStyle fillIdx="${n}" lineIdx="${n}" effectIdx="${n}" fontIdx="${n}"/>`);
  return `<vt:variationStyleScheme embellishment="${embellishment}">${list.join('')}</vt:variationStyleScheme>`;
}).join('')}</vt:variationStyleSchemeLst>`;
