// node scripts/preset-shapes.mjs presetShapeDefinitions.xml
// Turns the preset shapes of ECMA-376 Part 1 (DrawingML) into the table that the editor ships.
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './setup.mjs';

const TABLE = join(ROOT, 'src/app/core/presets/shapes.generated.ts');

/** Misprints in the standard's data: shape, wrong text, right text. */
const MISPRINTS = [
  ['curvedLeftArrow', '"cd3"', '"cd2"'],
  ['gear6', '"+/ r 0 ', '"+- r 0 '],
  ['gear9', '"+/ r 0 ', '"+- r 0 '],
  ['pie', '["il","ir","it","ib"]', '["il","it","ir","ib"]'],
  ['star24', '"maxY":"ssd2"', '"maxY":50000'],
  ['star32', '"maxY":"ssd2"', '"maxY":50000'],
  ['squareTabs', '["cd2","dx","x1"]', '["cd2","dx","y1"]'],
  // Connection points that look into their shape.
  ['doubleWave', '["cd4","x12","y1"]', '["3cd4","x12","y1"]'],
  ['doubleWave', '["3cd4","x5","y4"]', '["cd4","x5","y4"]'],
  ['horizontalScroll', '["cd4","hc","ch"]', '["3cd4","hc","ch"]'],
  ['horizontalScroll', '["3cd4","hc","y6"]', '["cd4","hc","y6"]'],
  ['leftBrace', '["cd4","r","t"]', '["3cd4","r","t"]'],
  ['leftBrace', '["3cd4","r","b"]', '["cd4","r","b"]'],
  ['leftBracket', '["cd4","r","t"]', '["3cd4","r","t"]'],
  ['leftBracket', '["3cd4","r","b"]', '["cd4","r","b"]'],
  ['rightBrace', '["cd4","l","t"],["cd2","r","y3"],["3cd4","l","b"]', '["3cd4","l","t"],[0,"r","y3"],["cd4","l","b"]'],
  [
    'rightBracket',
    '["cd4","l","t"],["3cd4","l","b"],["cd2","r","vc"]',
    '["3cd4","l","t"],["cd4","l","b"],[0,"r","vc"]',
  ],
  ['squareTabs', '["cd2","dx","dx"],["cd2","dx","y1"]', '[0,"dx","dx"],[0,"dx","y1"]'],
  ['squareTabs', '[0,"x1","dx"],[0,"x1","y1"]', '["cd2","x1","dx"],["cd2","x1","y1"]'],
  ['verticalScroll', '[0,"ch","vc"]', '["cd2","ch","vc"]'],
  ['verticalScroll', '["cd2","x6","vc"]', '[0,"x6","vc"]'],
  ['wave', '["cd4","xAdj2","y1"]', '["3cd4","xAdj2","y1"]'],
  ['wave', '["3cd4","xAdj","y4"]', '["cd4","xAdj","y4"]'],
];

/** The elements of an XML text as {tag, at, kids}; the standard's file has no text of its own. */
function parse(xml) {
  // The last entry of this stack is the element whose kids are being read. The nameless root at
  // the bottom takes in the document's outermost element.
  const root = { tag: '', at: {}, kids: [] };
  const open = [root];
  for (const [, close, tag, attributes, empty] of xml.matchAll(
    /<(\/?)([A-Za-z]\w*)((?:\s+[\w:]+="[^"]*")*)\s*(\/?)>/g,
  )) {
    // A closing tag only steps back to the parent. Its name isn't compared, so the text must be
    // well nested.
    if (close) {
      open.pop();
      continue;
    }
    const at = Object.fromEntries(
      [...attributes.matchAll(/([\w:]+)="([^"]*)"/g)].map(([, key, value]) => [key, value]),
    );
    const element = { tag, at, kids: [] };
    open.at(-1).kids.push(element);
    // An element that ends in "/>" has no closing tag to take it off again. Pushed here, it would
    // swallow its later siblings.
    if (!empty) open.push(element);
  }
  // Skips the outermost element and gives its kids, one for each shape, whose tag is the shape's
  // name.
  return root.kids[0].kids;
}

/**
 * "50000" becomes the number 50000, while "hc" and "3cd4" stay text, as the whole text must be a
 * number. Undefined passes through, and JSON.stringify then leaves out a property that holds it.
 */
const operand = text => (text !== undefined && /^-?\d+(\.\d+)?$/.test(text) ? Number(text) : text);
/**
 * Runs of white space become one space, which the rows of MISPRINTS that mend formulas count on:
 * they look for texts such as "+/ r 0 ".
 */
const formula = ({ at }) => [at.name, at.fmla.trim().replace(/\s+/g, ' ')];
/**
 * Flattens the points of an element into one list: two points give x, y, x, y. An element without
 * kids gives an empty list.
 */
const points = element => element.kids.flatMap(({ at }) => [operand(at.x), operand(at.y)]);

/**
 * The first kid holds the handle's position. The limits come from attributes that may be absent,
 * and those vanish from the JSON.
 */
function handle({ tag, at, kids }) {
  const { x, y } = kids[0].at;
  const limits =
    tag === 'ahXY'
      ? { t: 'xy', gx: at.gdRefX, minX: at.minX, maxX: at.maxX, gy: at.gdRefY, minY: at.minY, maxY: at.maxY }
      : { t: 'polar', gr: at.gdRefR, minR: at.minR, maxR: at.maxR, ga: at.gdRefAng, minA: at.minAng, maxA: at.maxAng };
  const all = { ...limits, x, y };
  return Object.fromEntries(Object.entries(all).map(([key, value]) => [key, operand(value)]));
}

const COMMANDS = { moveTo: 'M', lnTo: 'L', cubicBezTo: 'C', quadBezTo: 'Q', close: 'Z' };

/**
 * A lnTo with the point r, vc becomes ["L","r","vc"], and close just ["Z"]. An arc has its radii
 * and angles in attributes instead of points, so it goes its own way.
 */
function command(element) {
  const { tag, at } = element;
  if (tag === 'arcTo') return ['A', operand(at.wR), operand(at.hR), operand(at.stAng), operand(at.swAng)];
  return [COMMANDS[tag], ...points(element)];
}

/**
 * The usual values, fill "norm" and a drawn stroke, are left undefined and so take no room in the
 * table.
 */
const path = ({ at, kids }) => ({
  cmds: kids.map(command),
  fill: at.fill === 'norm' ? undefined : at.fill,
  stroke: at.stroke === 'false' ? false : undefined,
  w: operand(at.w),
  h: operand(at.h),
});

function entry(shape) {
  const list = tag => shape.kids.find(kid => kid.tag === tag)?.kids ?? [];
  const rect = shape.kids.find(kid => kid.tag === 'rect')?.at;
  return {
    av: list('avLst').map(formula),
    gd: list('gdLst').map(formula),
    ah: list('ahLst').map(handle),
    cxn: list('cxnLst').map(site => [operand(site.at.ang), ...points(site)]),
    rect: rect && [rect.l, rect.t, rect.r, rect.b].map(operand),
    paths: list('pathLst').map(path),
  };
}

/**
 * Works on the JSON text, so a wrong text must be spelled as JSON.stringify writes it, without
 * spaces after commas. The rows apply in order, each to what the former left: the first row of
 * squareTabs makes ["cd2","dx","y1"], which a later one looks for. A row that matches nothing
 * changes nothing.
 */
function corrected(name, text) {
  for (const [shape, wrong, right] of MISPRINTS) if (shape === name) text = text.replaceAll(wrong, right);
  return text;
}

const shapes = parse(readFileSync(process.argv[2], 'utf8'));
/**
 * Sorting by name keeps the generated table in the same order however the input is arranged. The
 * correction comes last, as it needs the finished text of a shape.
 */
const lines = shapes
  .toSorted((a, b) => (a.tag < b.tag ? -1 : 1))
  .map(shape => `"${shape.tag}": ${corrected(shape.tag, JSON.stringify(entry(shape)))}`);
writeFileSync(
  TABLE,
  `// Made by scripts/preset-shapes.mjs from the preset shapes of ECMA-376 Part 1; not to be edited by hand.
import type { PresetShape } from './shape.ts';

/** The preset shapes by name, in the standard's order. As a text they are read several times faster than as code. */
export const PRESET_SHAPES: Readonly<Record<string, PresetShape>> = JSON.parse(\`{
${lines.join(',\n')}
}\`);
`,
);
console.log(`${lines.length} preset shapes written.`);
