import { type ComponentChildren, isValidElement } from 'preact';
import { xmlEscape, xmlText } from '../lib/xml.ts';

/**
 * An element tree as the text of well-formed XML. Characters that XML can't hold are dropped. Components in the tree are
 * called as plain functions, so they can't use hooks.
 */
export function svgText(tree: ComponentChildren): string {
  if (Array.isArray(tree)) return tree.map(svgText).join('');
  if (typeof tree === 'string' || typeof tree === 'number' || typeof tree === 'bigint') return xmlText(String(tree));
  if (!isValidElement(tree)) return '';
  const { type } = tree;
  const { children, ...props } = tree.props as Record<string, unknown> & { children?: ComponentChildren };
  if (typeof type === 'function') return svgText((type as (props: object) => ComponentChildren)(tree.props));
  const attributes = Object.entries(props).map(([name, value]) => attribute(name, value));
  const content = svgText(children);
  return `<${type}${attributes.join('')}${content ? `>${content}</${type}>` : '/>'}`;
}

function attribute(name: string, value: unknown): string {
  if (value === undefined || value === null || value === false || typeof value === 'function') return '';
  return ` ${name}="${xmlEscape(String(value))}"`;
}
