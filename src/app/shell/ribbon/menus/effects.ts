/*
 * Builds the effects menu and its submenus, one for each kind of effect. Shadows go to a command
 * of their own with a complete description, while the others send an object with one effect to the
 * "effects" command, where null stands for none. Most lists are generated from small tables, so
 * labels and values come from the same numbers. The "Options" entries lead to the effects part of
 * formatShape.
 */
import type { Effects, MenuItem } from '../../../core/types/index.ts';
import type { EffectChoices } from '../../edit/shape-format.ts';
import { choices, SEP } from '../controls.ts';
import { ROTATION_PRESETS } from './rotation-presets.ts';

const options = (label: string): MenuItem => ({ label, cmd: 'formatShape', arg: 'effects' });

/** Entries that set effects; null takes one away. */
const effects = (entries: readonly (readonly [label: string, effects: EffectChoices])[]): MenuItem[] =>
  choices('effects', entries);

// Shadow

const OFFSETS: readonly (readonly [name: string, dx: number, dy: number])[] = [
  ['Bottom Right', 3, 3],
  ['Bottom', 0, 3],
  ['Bottom Left', -3, 3],
  ['Right', 3, 0],
  ['Center', 0, 0],
  ['Left', -3, 0],
  ['Top Right', 3, -3],
  ['Top', 0, -3],
  ['Top Left', -3, -3],
];

/**
 * The extra values are spread last so that they can replace the defaults: "Perspective: Below"
 * turns a transparency of 0.6 into 0.7, and the inner shadows replace the type.
 */
const shadow = (label: string, dx: number, dy: number, blur: number, more: Effects['shadow'] = {}): MenuItem => ({
  label,
  icon: '',
  cmd: 'shadow',
  arg: { type: 'outer', color: '#000000', transparency: 0.6, dx, dy, blur, ...more },
});

/**
 * A centred outer shadow has no offset to show it, so it gets a blur of 8 instead of 4. The inner
 * list takes the first five rows of OFFSETS, from "Bottom Right" to "Center", so reordering that
 * table changes which ones are offered.
 */
const shadowMenu = (): MenuItem[] => [
  ...choices('shadow', [['No Shadow', { type: 'none', dx: 0, dy: 0, blur: 0 }]]),
  { header: 'Outer' },
  ...OFFSETS.map(([name, dx, dy]) => shadow(`Offset: ${name}`, dx, dy, name === 'Center' ? 8 : 4)),
  { header: 'Inner' },
  ...OFFSETS.slice(0, 5).map(([name, dx, dy]) => shadow(`Inside: ${name}`, dx, dy, 4, { type: 'inner' })),
  { header: 'Perspective' },
  shadow('Perspective: Below', 0, 8, 10, { transparency: 0.7 }),
  shadow('Perspective: Upper Left', -6, -6, 8, { transparency: 0.7 }),
  shadow('Hard Shadow', 4, 4, 0, { transparency: 0.5 }),
  SEP,
  options('Shadow Options...'),
];

// The other effects

const REFLECTIONS: readonly (readonly [name: string, size: number])[] = [
  ['Tight', 0.35],
  ['Half', 0.55],
  ['Full', 1],
];

/**
 * Three sizes times three distances give nine entries, grouped by size. "Half" with 4 becomes
 * "Half Reflection, 4 pt offset" with size 0.55, and a distance of 0 reads "touching".
 */
const reflectionMenu = (): MenuItem[] => [
  ...effects([
    ['No Reflection', { reflection: null }],
    ...REFLECTIONS.flatMap(([name, size]) =>
      [0, 4, 8].map((distance): [string, Effects] => [
        `${name} Reflection, ${distance === 0 ? 'touching' : `${distance} pt offset`}`,
        { reflection: { size, transparency: 0.5, distance } },
      ]),
    ),
  ]),
  SEP,
  options('Reflection Options...'),
];

/**
 * Returns a label and value pair for effects(), not a finished menu item.
 */
const glow = (label: string, color: string, size: number): [string, Effects] => [
  `${label}, ${size} pt glow`,
  { glow: { color, size, transparency: 0.4 } },
];

const glowMenu = (): MenuItem[] => [
  ...effects([
    ['No Glow', { glow: null }],
    ...[1, 2, 3, 4, 5, 6].flatMap(accent =>
      [5, 8, 11, 18].map(size => glow(`Accent ${accent}`, `@accent${accent}`, size)),
    ),
    glow('Variant color', '@var', 5),
  ]),
  SEP,
  options('Glow Options...'),
];

const softEdgesMenu = (): MenuItem[] =>
  effects([
    ['No Soft Edges', { softEdges: null }],
    ...[1, 2.5, 5, 10, 25, 50].map((points): [string, Effects] => [`${points} Point`, { softEdges: points }]),
  ]);

export const BEVELS: readonly (readonly [name: string, kind: string])[] = [
  ['Circle', 'circle'],
  ['Relaxed Inset', 'relaxed'],
  ['Cross', 'cross'],
  ['Cool Slant', 'cool'],
  ['Angle', 'angle'],
  ['Soft Round', 'soft'],
  ['Convex', 'convex'],
  ['Slope', 'slope'],
  ['Divot', 'divot'],
  ['Riblet', 'riblet'],
  ['Hard Edge', 'hard'],
  ['Art Deco', 'art'],
];

/**
 * Every bevel starts at size 6; the entries differ only in kind.
 */
const bevelMenu = (): MenuItem[] => [
  ...effects([
    ['No Bevel', { bevel: null }],
    ...BEVELS.map(([name, kind]): [string, Effects] => [name, { bevel: { kind, size: 6 } }]),
  ]),
  SEP,
  options('3-D Options...'),
];

/**
 * A preset without an id removes the rotation. For the others, all fields apart from id and label
 * are copied into rot3d beside the preset's id.
 */
const rotationMenu = (): MenuItem[] => [
  ...effects(ROTATION_PRESETS.map(({ id, label, ...turn }) => [label, { rot3d: id ? { preset: id, ...turn } : null }])),
  SEP,
  options('3-D Rotation Options...'),
];

const sketchMenu = (): MenuItem[] =>
  effects([
    ['No Sketch', { sketch: null }],
    ['Slight', { sketch: { amount: 0.8 } }],
    ['Pencil', { sketch: { amount: 1.6 } }],
    ['Pencil with hatched fill', { sketch: { amount: 1.6, fill: true } }],
    ['Scribble', { sketch: { amount: 3.5, fill: true } }],
  ]);

/**
 * The submenus are passed as functions, so none of their lists is built along with this menu. The
 * last entry adds an icon to what options() returns.
 */
export const effectsMenu = (): MenuItem[] => [
  { label: 'Shadow', icon: 'shadow', sub: shadowMenu },
  { label: 'Reflection', icon: 'flipV', sub: reflectionMenu },
  { label: 'Glow', icon: 'sparkles', sub: glowMenu },
  { label: 'Soft Edges', icon: 'circle', sub: softEdgesMenu },
  { label: 'Bevel', icon: 'gem', sub: bevelMenu },
  { label: '3-D Rotation', icon: 'cube', sub: rotationMenu },
  { label: 'Sketch', icon: 'pen', sub: sketchMenu },
  SEP,
  { ...options('Effect Options...'), icon: 'settings' },
];
