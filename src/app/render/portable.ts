type Attributes = Record<string, unknown>;

/** The attributes of an SVG element as programs know them that read only the first edition of SVG. */
export function portable(tag: string, attributes: Attributes): Attributes {
  const changed: Attributes = {};
  // Only the editor's pointer looks through a text at what lies behind; a reader clicks on the name of a shape.
  const isText = attributes.class === 'txt';
  for (const [name, value] of Object.entries(attributes)) {
    if (isText && name === 'pointer-events') continue;
    if (value === 'transparent') Object.assign(changed, { [name]: '#ffffff', [`${name}-opacity`]: 0 });
    else if (name === 'href' && tag !== 'a') changed['xlink:href'] = value;
    else if (value !== undefined || !(name in changed)) changed[name] = value;
  }
  if (attributes.style === 'white-space:pre') changed['xml:space'] = 'preserve';
  return changed;
}
