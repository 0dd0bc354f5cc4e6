/*
 * Moves the selected shapes, with everything inside selected groups, between following the theme
 * and holding a look of their own. Following drops fixed colours from a shape's style and clears
 * its theme locks; leaving writes the present look into the style and sets both locks. Both ways
 * go through one helper that works out the new fields of the targets first and then writes them in
 * a single undoable step.
 */
import { applyChange } from '../../core/cells/cell.ts';
import { withFields, without } from '../../core/fields.ts';
import { store } from '../../core/store/store.ts';
import type { ColorRef, Shape } from '../../core/types/index.ts';
import { def, util } from '../../ui/commands.ts';
import { ownLook } from './own-look.ts';

/** The selected shapes and everything below them. */
const targets = (): Shape[] => {
  // The set drops repeated ids, and an id without a shape on this page falls out.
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
    // A fixed fill goes as a whole, while line and text lose just their colour. A locked shape
    // also gives up weight, rounding, font and effects, since these may be its own copy of an
    // earlier look.
    const next = withFields(style, {
      fill: isFixed(fill?.color) ? undefined : fill,
      line: without(line, [...(isFixed(line?.color) ? ['color'] : []), ...(kept ? LINE_LOOK : [])]),
      char: without(char, [...(isFixed(char?.color) ? ['color'] : []), ...(kept ? CHAR_LOOK : [])]),
      effects: kept ? without(effects, EFFECTS_LOOK) : effects,
    });
    // Leaving the theme clears `quick`, so a shape without one gets a default here.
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
  const lock = { themeColors: true, themeEffects: true };
  change('Remove Theme', shape => {
    const prot = { ...shape.prot, ...lock };
    return { style: ownLook(doc, { ...shape, prot }, theme), quick: undefined, prot };
  });
}

const isProtected = ({ prot }: Pick<Shape, 'prot'>) => Boolean(prot?.themeColors || prot?.themeEffects);

/**
 * False for an empty selection, and as soon as one selected shape has either lock.
 */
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
