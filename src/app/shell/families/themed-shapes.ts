import { applyChange } from '../../core/cells/cell.ts';
import { withFields, without } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import { effectiveStyle } from '../../core/style/effective.ts';
import { resolveColor } from '../../core/theme/color.ts';
import type { ColorRef, Effects, FillStyle, LineStyle, Shape, Style } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';

/** The selected shapes and everything below them. */
const targets = (): Shape[] => {
  const { shapes } = store.docPage;
  return [...new Set(util.withKids(store.docPage))].flatMap(id => shapes[id] ?? []);
};

/** An undoable step that gives each shape other fields; a field without a value goes. */
function change(label: string, fields: (shape: Shape) => Partial<Shape>): void {
  const changes = targets().map(shape => [shape.id, fields(shape)] as const);
  store.exec(label, (_, page) => {
    for (const [id, values] of changes) applyChange(page.shapes[id]!, values);
  });
}

const isFixed = (color?: ColorRef | null) => Boolean(color?.startsWith('#'));

function followTheme(): void {
  change('Apply Theme', ({ prot, quick, style = {} }) => {
    const { fill, line, char, effects } = style;
    const kept = isProtected({ prot });
    const next = withFields(style, {
      fill: isFixed(fill?.color) ? undefined : fill,
      line: without(line, [...(isFixed(line?.color) ? ['color'] : []), ...(kept ? LINE_LOOK : [])]),
      char: without(char, [...(isFixed(char?.color) ? ['color'] : []), ...(kept ? CHAR_LOOK : [])]),
      effects: kept ? without(effects, EFFECTS_LOOK) : effects,
    });
    return {
      quick: quick ?? { c: 0, s: 3 },
      style: Object.keys(next).length ? next : undefined,
      ...(kept && { prot: { ...prot, themeColors: false, themeEffects: false } }),
    };
  });
}

/** What themes give beside colours; a shape that left the theme has it as its own. */
const LINE_LOOK = ['weight', 'rounding'] as const;
const EFFECTS_LOOK = ['shadow', 'sketch'] as const;
const CHAR_LOOK = ['font'] as const;

/** The shapes keep the look that they have now, whatever theme comes. */
function leaveTheme(): void {
  const { doc, theme } = store;
  const fixed = <T extends { color?: ColorRef }>(part: T): T =>
    part.color ? { ...part, color: resolveColor(part.color, theme) } : part;
  const fixedStops = <T extends { stops: { color: ColorRef }[] }>(gradient: T): T => ({
    ...gradient,
    stops: gradient.stops.map(fixed),
  });
  const fixedFill = (fill: FillStyle): FillStyle => ({
    ...fixed(fill),
    ...(fill.color2 && { color2: resolveColor(fill.color2, theme) }),
    ...(fill.gradient && { gradient: fixedStops(fill.gradient) }),
  });
  const fixedLine = (line: LineStyle): LineStyle => ({
    ...fixed(line),
    ...(line.gradient && { gradient: fixedStops(line.gradient) }),
  });
  const fixedEffects = (effects: Effects): Effects => ({
    ...effects,
    ...(effects.shadow && { shadow: fixed(effects.shadow) }),
    ...(effects.glow && { glow: fixed(effects.glow) }),
  });

  change('Remove Theme', shape => {
    const { fill, line, effects, char } = effectiveStyle(doc, shape, theme);
    const { fill: _, ...own } = shape.style ?? {};
    const style: Style = {
      ...own,
      ...(shape.kind !== 'line' && { fill: fixedFill(fill) }),
      line: fixedLine(shape.kind === 'line' ? line : { rounding: 0, ...line }),
      effects: { shadow: { type: 'none' }, sketch: null, ...fixedEffects(effects) },
      char: {
        ...own.char,
        font: char.font,
        color: resolveColor(char.color, theme),
        ...(char.bold && { bold: true }),
      },
    };
    return { style, quick: undefined, prot: { ...shape.prot, themeColors: true, themeEffects: true } };
  });
}

const isProtected = ({ prot }: Pick<Shape, 'prot'>) => Boolean(prot?.themeColors || prot?.themeEffects);

const followsTheme = () => util.hasSel() && !store.selShapes.some(isProtected);

def('applyThemeToSelection', {
  label: 'Apply Theme to Selected Shapes',
  icon: 'themes',
  enabled: util.hasSel,
  run: followTheme,
});

def('removeTheme', {
  label: 'Remove Theme',
  icon: 'eraser',
  tip: 'Keep the selected shapes as they look now when the theme changes.',
  enabled: util.hasSel,
  run: leaveTheme,
});

def('allowThemes', {
  label: 'Allow Themes',
  tip: 'Let the selected shapes follow the theme.',
  enabled: util.hasSel,
  checked: followsTheme,
  run: () => (followsTheme() ? leaveTheme() : followTheme()),
});
