import { type ComponentChildren, isValidElement } from 'preact';
import { xmlEscape, xmlText } from '../lib/xml.ts';

type Attributes = Record<string, unknown>;

/**
 * An element tree as the text of well-formed XML. Characters that XML can't hold are dropped. Components in the tree are
 * called as plain functions, so they can't use hooks. `adapt` may give an element other attributes.
 */
export function svgText(
  tree: ComponentChildren,
  adapt: (tag: string, attributes: Attributes) => Attributes = (_, attributes) => attributes,
): string {
  if (Array.isArray(tree)) return tree.map(part => svgText(part, adapt)).join('');
  if (typeof tree === 'string' || typeof tree === 'number' || typeof tree === 'bigint') return xmlText(String(tree));
  if (!isValidElement(tree)) return '';
  const { type } = tree;
  const { children, ...props } = tree.props as Attributes & { children?: ComponentChildren };
  if (typeof type === 'function') return svgText((type as (props: object) => ComponentChildren)(tree.props), adapt);
  const attributes = Object.entries(adapt(type, props)).map(([name, value]) => attribute(name, value));
  const content = svgText(children, adapt);
  return `<${type}${attributes.join('')}${content ? `>${content}</${type}>` : '/>'}`;
}

function attribute(name: string, value: unknown): string {
  if (value === undefined || value === null || value === false || typeof value === 'function') return '';
  return ` ${name}="${xmlEscape(String(value))}"`;
}
