import { parseXml } from '../../lib/xml.ts';
import { keepWords } from './foreign-words.ts';
import { styleReader } from './style-reader.ts';

const SVG = 'http://www.w3.org/2000/svg';
const XLINK = 'http://www.w3.org/1999/xlink';

/** Elements that run, move or bring something else than a drawing. */
const ACTIVE = new Set([
  'script',
  'iframe',
  'object',
  'embed',
  'audio',
  'video',
  'animate',
  'animateTransform',
  'animateMotion',
  'set',
]);

/**
 * The root of an SVG text, without anything that would run or load something from outside; null when the text is no SVG
 * drawing.
 */
export function cleanSvg(text: string): SVGSVGElement | null {
  let root: Element;
  try {
    root = parseXml(declared(text)).documentElement;
  } catch {
    return null;
  }
  if (root.localName !== 'svg' || root.namespaceURI !== SVG) return null;
  const styleOf = styleReader(root);
  for (const element of [root, ...root.querySelectorAll('*')]) {
    if (element.localName === 'foreignObject') keepWords(element, styleOf);
    else if (element.namespaceURI !== SVG || ACTIVE.has(element.localName)) element.remove();
    else if (element.localName === 'style') element.textContent = cleanRules(element.textContent ?? '');
    else cleanAttributes(element as SVGElement);
  }
  return root as SVGSVGElement;
}

/** Drawings that were cut out of a web page may lack the names of their languages. */
function declared(text: string): string {
  return text.replace(/<svg\b[^>]*>/, tag => {
    let missing = /\sxmlns=/.test(tag) ? '' : ` xmlns="${SVG}"`;
    if (text.includes(' xlink:') && !text.includes('xmlns:xlink=')) missing += ` xmlns:xlink="${XLINK}"`;
    return missing ? `<svg${missing}${tag.slice(4)}` : tag;
  });
}

const isInside = (address: string): boolean => /^\s*(#|data:image\/)/i.test(address);

function cleanAttributes(element: SVGElement): void {
  for (const { name, localName, value } of [...element.attributes]) {
    if (/^on/i.test(localName) || name === 'xml:base') element.removeAttribute(name);
    else if (localName === 'href' || localName === 'src') {
      if (!isInside(value)) element.removeAttribute(name);
    } else if (/[\\(]/.test(value)) {
      if (name === 'style') cleanDeclarations(element.style);
      else if (loads(value)) element.removeAttribute(name);
    }
  }
}

/** Whether a value of a style names something that isn't in the drawing; a backslash could hide the name. */
const loads = (value: string): boolean =>
  value.includes('\\') ||
  /\b(image-set|image|src)\(/i.test(value) ||
  [...value.matchAll(/url\(\s*["']?([^"')]*)/gi)].some(([, address]) => !isInside(address!));

function cleanDeclarations(style: CSSStyleDeclaration): void {
  for (const name of [...style]) if (loads(style.getPropertyValue(name))) style.removeProperty(name);
}

/** A condition of a style sheet where nothing is dark, as on paper; the system may be. */
const onPaper = (condition: string): string =>
  condition.replace(/\(prefers-color-scheme:\s*(light|dark)\)/gi, (_, scheme: string) =>
    /light/i.test(scheme) ? '(min-width: 0)' : '(max-width: 0)',
  );

/** The rules of a style sheet that only look at the drawing. */
function cleanRules(text: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  return keptRules(sheet.cssRules);
}

function keptRules(rules: CSSRuleList): string {
  let kept = '';
  for (const rule of rules) {
    if (rule instanceof CSSStyleRule && !rule.selectorText.includes(':host')) {
      cleanDeclarations(rule.style);
      // The drawing is no longer the root of its document.
      kept += `${rule.selectorText.replaceAll(':root', ':host > svg')} { ${rule.style.cssText} }\n`;
    } else if (rule instanceof CSSMediaRule) {
      kept += `@media ${onPaper(rule.conditionText)} { ${keptRules(rule.cssRules)} }\n`;
    }
  }
  return kept;
}
