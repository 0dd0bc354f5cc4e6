/*
 * Overrides a shape's fill, and where needed its text colour, with the colour that its data
 * graphic gives to a field's value.
 */
import { type StyleHook, styleHooks } from '../../core/registries/hooks.ts';
import { isTextOnPaper } from '../../core/style/behind-text.ts';
import { readableInk } from '../../core/style/readable-ink.ts';
import { shapeGeometry } from '../../core/style/shape-geometry.ts';
import { dataValue } from '../fields.ts';
import { matchingRule, valueColor } from './rules.ts';

/** Fills shapes with the colours that their data graphic has for their values. */
const colorByValue: StyleHook = (doc, shape, style, theme) => {
  const graphic = shape.dg && doc.dataGraphics[shape.dg];
  if (!graphic || shape.kind === 'line') return;
  // Nothing ends the loop early, so the last item that yields a colour wins.
  for (const item of graphic.items) {
    if (item.kind !== 'color') continue;
    const value = dataValue(shape, item.field);
    if (!value) continue;
    const rule = matchingRule(item, value);
    // Rules that all miss give no colour; valueColor steps in just for items without rules.
    const color = rule ? rule.color : item.rules?.length ? undefined : valueColor(value);
    if (!color) continue;
    style.fill = { type: 'solid', color };
    if (rule?.text) style.char = { ...style.char, color: rule.text };
    else if (!shape.style?.char?.color && !isTextOnPaper(shapeGeometry(doc, shape)))
      style.char = { ...style.char, color: readableInk('@lt1', [color], theme) };
  }
};

// Runs last because it replaces the fill.
styleHooks.add(colorByValue, 'last');
