/*
 * Registers the commands that change fill, line, effects and quick style of shapes. A command gets
 * its value as an argument and passes a change to editTargets, which runs it as one undoable step
 * on the selection and what lies below it. Called without a usable value, many of them open the
 * format pane at the fitting section instead. Quick styles take more work, since they have to
 * clear what a shape says itself before their own look can show.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { withFields, without } from '../../core/fields.ts';
import { setEffectsStyle, setFillStyle, setLineStyle } from '../../core/pages/style.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { quickOverMaster } from '../../core/style/over-master.ts';
import type { Effects, FillStyle, LineStyle, Page, QuickStyle, Shape } from '../../core/types/index.ts';
import { plain } from '../../core/update.ts';
import { def, util } from '../../ui/commands.ts';
import { editTargets } from './targets.ts';

const openPane = (section: 'fill' | 'line') => store.setPane('format', section);

def('formatShape', {
  label: 'Format Shape',
  icon: 'palette',
  search: 'transparent transparency gradient properties see through',
  keys: 'F3',
  run: (section = 'fill') => store.setPane('format', section),
});

// Fill

def('fill', {
  label: 'Fill',
  icon: 'fill',
  needs: 'choice',
  enabled: util.hasSel,
  run: (fill: FillStyle) => editTargets('Fill', (page, ids) => setFillStyle(page, ids, fill)),
});

/**
 * The ids include members of groups, so lines can be among them even when the selection is a box;
 * they get no fill.
 */
const solids = (page: Page, ids: string[]) => ids.filter(id => page.shapes[id] && page.shapes[id].kind !== 'line');

def('fillColor', {
  label: 'Fill Color',
  icon: 'fill',
  search: 'shape background colour',
  needs: 'choice',
  enabled: () => util.ids2d().length > 0,
  run: (color?: string | null) => {
    if (color === undefined) return openPane('fill');
    // Null or an empty string means no fill, unlike undefined, which has already opened the pane.
    const fill: FillStyle = color ? { type: 'solid', color } : { type: 'none' };
    editTargets('Fill', (page, ids) => setFillStyle(page, solids(page, ids), fill));
  },
});

// Line

/** Gives lines a look in which they show; each keeps its dashes. */
const showLines = (label: string, values: LineStyle) => {
  const { doc, docPage, theme } = store;
  // Pattern 0 hides a line, so it becomes 1 here and the new color or weight can be seen; a
  // pattern of 4 stays 4. It is read from the page as it was before the step, for each shape by
  // itself.
  const patternOf = (id: string) => effectiveStyle(doc, docPage.shapes[id]!, theme).line.pattern || 1;
  editTargets(label, (page, ids) => {
    for (const id of ids) setLineStyle(page, [id], { ...values, pattern: patternOf(id) });
  });
};

def('lineColor', {
  label: 'Line Color',
  icon: 'penLine',
  search: 'border outline colour',
  needs: 'choice',
  enabled: util.hasSel,
  run: (color?: string | null) => {
    if (color === undefined) return openPane('line');
    if (color) showLines('Line', { color });
    else editTargets('Line', (page, ids) => setLineStyle(page, ids, { pattern: 0 }));
  },
});

def('lineWeight', {
  label: 'Line Weight',
  icon: 'lineStyle',
  search: 'thickness thick width border outline',
  needs: 'choice',
  enabled: util.hasSel,
  run: (points?: number) => {
    const weight = Number(points);
    // Written so that NaN fails too: no argument, 0, a negative number and infinity all open the
    // pane, while 0.5 or the string '2' is taken as a weight.
    if (!(weight > 0 && weight < Number.POSITIVE_INFINITY)) return openPane('line');
    showLines('Line Weight', { weight });
  },
});

def('linePattern', {
  label: 'Dashes',
  icon: 'lineStyle',
  search: 'dashed dotted line style',
  needs: 'choice',
  enabled: util.hasSel,
  run: (number?: number) => {
    // The fallback to NaN is needed because Number(null) is 0, which would hide the lines instead
    // of opening the pane. A real 0 is accepted.
    const pattern = Number(number ?? Number.NaN);
    if (!Number.isFinite(pattern)) return openPane('line');
    editTargets('Line Pattern', (page, ids) => setLineStyle(page, ids, { pattern }));
  },
});

def('arrows', {
  label: 'Arrows',
  icon: 'connectorStraight',
  search: 'arrowheads line ends',
  needs: 'choice',
  enabled: util.hasSel,
  run: (ends?: { begin?: number; end?: number }) => {
    if (!ends) return openPane('line');
    // An end that isn't given is left out altogether, so { end: 4 } changes the end arrow and
    // leaves the beginning alone.
    const values = {
      ...(ends.begin !== undefined && { beginArrow: ends.begin }),
      ...(ends.end !== undefined && { endArrow: ends.end }),
    };
    editTargets('Arrows', (page, ids) => setLineStyle(page, ids, values));
  },
});

// Effects

def('shadow', {
  label: 'Shadow',
  icon: 'shadow',
  needs: 'choice',
  enabled: util.hasSel,
  run: (shadow?: Effects['shadow']) =>
    editTargets('Shadow', (page, ids) => setEffectsStyle(page, ids, { shadow: shadow ?? { type: 'none' } })),
});

/** Effects to set; null takes one away, since macros can't write down a field without a value. */
export type EffectChoices = { [Effect in keyof Effects]: Effects[Effect] | null };

function setEffects(page: Page, ids: readonly string[], { sketch, ...others }: EffectChoices): void {
  // Null turns into a field that is there but undefined, which is how an effect is taken away.
  // Sketch keeps its null and is passed on just when it was given.
  const values = Object.entries(others).map(([effect, value]) => [effect, value ?? undefined]);
  setEffectsStyle(page, ids, { ...Object.fromEntries(values), ...(sketch !== undefined && { sketch }) });
}

def('effects', {
  label: 'Effects',
  icon: 'effects',
  needs: 'choice',
  enabled: util.hasSel,
  run: (effects: EffectChoices = {}) => editTargets('Effects', (page, ids) => setEffects(page, ids, effects)),
});

// Quick styles

/** Gives a shape a quick style; what it says itself about the same things goes. */
export function setQuickStyle(shape: Shape, { c, s }: QuickStyle): void {
  const record = plain(shape);
  // Fill and effects are dropped whole, but of line and characters just the fields that a quick
  // style governs, so dashes, arrows, font and size of the shape survive.
  const { fill: _fill, effects: _effects, ...own } = record.style ?? {};
  const over = quickOverMaster(store.doc, store.theme, record, { c, s });
  // The second part wins: { pattern: 2 } joined with { color: 'blue' } gives both fields. With
  // neither part the result is undefined, not an empty object.
  const joined = <T extends object>(a?: T, b?: T) => (a || b ? ({ ...a, ...b } as T) : undefined);
  const style = withFields(own, {
    ...(over.fill && { fill: over.fill }),
    line: joined(without(own.line, ['color', 'weight']), over.line),
    char: joined(without(own.char, ['color']), over.char),
  });
  // A style without fields is stored as undefined, so the shape doesn't keep an empty one.
  applyChange(shape, { quick: { c, s }, style: Object.keys(style).length ? style : undefined });
}

def('quickStyle', {
  label: 'Quick Styles',
  icon: 'quickStyles',
  needs: 'choice',
  enabled: util.hasSel,
  run: (quick?: QuickStyle) => {
    if (!quick) return openPane('fill');
    editTargets('Quick Style', (page, ids) => {
      for (const id of ids) {
        const shape = page.shapes[id];
        // A protected shape is passed over while the others in the same step still change.
        if (shape && !shape.prot?.format) setQuickStyle(shape, quick);
      }
    });
  },
});
