/** What a style of an element is, by itself or by the drawing's style sheets; empty where nothing says it. */
export type StyleOf = (element: Element, property: string) => string;

/** Reads the styles of a drawing that no window shows yet, so that the browser can't tell them. */
export function styleReader(root: Element): StyleOf {
  let rules: CSSStyleRule[] | undefined;
  return (element, property) => {
    const own = element instanceof HTMLElement || element instanceof SVGElement ? element.style : undefined;
    rules ??= rulesIn(root);
    const ruling = rules.findLast(rule => rule.style.getPropertyValue(property) && element.matches(rule.selectorText));
    return own?.getPropertyValue(property) || ruling?.style.getPropertyValue(property) || '';
  };
}

const rulesIn = (root: Element): CSSStyleRule[] =>
  [...root.querySelectorAll('style')].flatMap(({ textContent }) => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(textContent ?? '');
    return [...sheet.cssRules].filter(rule => rule instanceof CSSStyleRule);
  });
