/*
 * Draws the controls for shadow, glow, soft edges, reflection, bevel, rotation and sketch, and
 * turns what the user does with them into style edits. The values shown come from the one
 * `effects` object passed in, while an edit made through a function works on the look of each
 * selected shape in turn. Handlers that switch an effect on build it with defaults, and those that
 * tune it go through `adjust`, which skips shapes without that effect. A pace handed on from a
 * slider decides between a preview and an undoable step.
 */
import type { Effects } from '../../core/types/index.ts';
import { BEVELS } from '../../shell/ribbon/menus/effects.ts';
import { ROTATION_PRESETS } from '../../shell/ribbon/menus/rotation-presets.ts';
import { Checkbox, type Option } from '../../ui/form-controls.tsx';
import { ColorRow, FormatSection, PercentRow, SliderRow } from './format-controls.tsx';
import { changeEffects, type Pace } from './format-edits.ts';
import { ChoiceRow } from './line-section.tsx';
import { ShadowRows } from './shadow-rows.tsx';

/**
 * The effects that `adjust` can tune field by field. Soft edges are a plain number and are written
 * directly, and the shadow has rows of its own.
 */
type Effect = 'glow' | 'reflection' | 'bevel' | 'rot3d' | 'sketch';

/** Changes an effect of the shapes that have it, each over its own. */
const adjust = <E extends Effect>(effect: E, values: Partial<NonNullable<Effects[E]>>, pace?: Pace) =>
  changeEffects(look => (look[effect] ? { [effect]: { ...look[effect], ...values } } : undefined), pace);

/**
 * The bevel list has the name first and the kind second, while an option wants its value first, so
 * the pairs are turned round here.
 */
const BEVEL_NAMES: readonly Option<string>[] = [['', 'None'], ...BEVELS.map(([name, kind]) => [kind, name] as const)];

/**
 * Unlike `adjust`, this also gives a bevel to shapes that have none. Each shape keeps its own
 * size: one with size 12 stays at 12 under the new kind, and one without a bevel starts at 6. An
 * empty kind takes the bevel away.
 */
const chooseBevel = (kind: string) =>
  changeEffects(({ bevel }) => ({ bevel: kind ? { kind, size: bevel?.size ?? 6 } : undefined }));

/**
 * Marks a rotation that no longer matches a preset. It is offered as a choice only while it is the
 * current value, and picking it changes nothing.
 */
const CUSTOM = 'custom';
const ROTATIONS: readonly Option<string>[] = ROTATION_PRESETS.map(({ id, label }) => [id, label]);

/**
 * Sets a preset's angles on the selected shapes, including those that had no rotation. The angles
 * they had before are not read; only the flat text setting is taken over.
 */
function chooseRotation(id: string): void {
  // The label is split off because it is text for the list and must not end up in the document. An
  // id that isn't known falls back to the first preset.
  const { label: _, ...preset } = ROTATION_PRESETS.find(known => known.id === id) ?? ROTATION_PRESETS[0]!;
  changeEffects(({ rot3d }) => {
    // This has to test the id that was passed in, since `preset` is filled by the fallback even
    // when no rotation is wanted.
    if (!id) return { rot3d: undefined };
    // The style keeps the preset's id under the name `preset`, so it is renamed while the
    // remaining fields go in as they are.
    const { id: name, ...turn } = preset;
    // Flat text is written only when it is on; otherwise the spread adds no key at all.
    return { rot3d: { preset: name, ...turn, ...(rot3d?.flatText && { flatText: true }) } };
  });
}

/**
 * Moving one angle leaves the others as each shape has them, but the preset no longer fits and
 * becomes custom. With x 1, y 2, z 3 from a preset, setting y to 10 gives custom with 1, 10, 3.
 */
const turn = (angles: Pick<NonNullable<Effects['rot3d']>, 'x' | 'y' | 'z'>, pace?: Pace) =>
  adjust('rot3d', { ...angles, preset: CUSTOM }, pace);

/**
 * The row called X rotation edits `y` and the one called Y rotation edits `x`; keep them crossed
 * when changing either. Size 0 removes a reflection or soft edges instead of storing a zero. The
 * `open` values count only when a section is first made, so a section doesn't fold when its effect
 * is removed.
 */
export function EffectsTab({ effects }: { effects: Effects }) {
  const { shadow, glow, softEdges = 0, reflection, bevel, rot3d, sketch } = effects;
  // A rotation stored without a preset shows as custom, and no rotation at all selects the empty
  // choice.
  const rotation = rot3d?.preset ?? (rot3d ? CUSTOM : '');
  return (
    <>
      <FormatSection title="Shadow">
        <ShadowRows shadow={shadow} />
      </FormatSection>

      <FormatSection title="Glow" open={Boolean(glow)}>
        <ColorRow
          label="Color"
          none
          value={glow && (glow.color ?? '@accent1')}
          onChange={(color, pace) =>
            changeEffects(
              ({ glow: own }) => ({
                glow: color ? { color, size: own?.size ?? 8, transparency: own?.transparency ?? 0.4 } : undefined,
              }),
              pace,
            )
          }
        />
        {glow && (
          <>
            <SliderRow
              label="Size"
              value={glow.size ?? 0}
              max={40}
              suffix="pt"
              onChange={(size, pace) => adjust('glow', { size }, pace)}
            />
            <PercentRow
              label="Transparency"
              value={glow.transparency ?? 0.4}
              onChange={(transparency, pace) => adjust('glow', { transparency }, pace)}
            />
          </>
        )}
      </FormatSection>

      <FormatSection title="Soft Edges" open={softEdges > 0}>
        <SliderRow
          label="Size"
          value={softEdges}
          max={50}
          suffix="pt"
          onChange={(size, pace) => changeEffects({ softEdges: size || undefined }, pace)}
        />
      </FormatSection>

      <FormatSection title="Reflection" open={Boolean(reflection)}>
        <PercentRow
          label="Size"
          value={reflection?.size ?? 0}
          onChange={(size, pace) =>
            changeEffects(
              ({ reflection: own }) => ({
                reflection: size
                  ? { size, transparency: own?.transparency ?? 0.5, distance: own?.distance ?? 0 }
                  : undefined,
              }),
              pace,
            )
          }
        />
        {reflection && (
          <>
            <PercentRow
              label="Transparency"
              value={reflection.transparency ?? 0.5}
              onChange={(transparency, pace) => adjust('reflection', { transparency }, pace)}
            />
            <SliderRow
              label="Distance"
              value={reflection.distance ?? 0}
              max={20}
              suffix="pt"
              onChange={(distance, pace) => adjust('reflection', { distance }, pace)}
            />
          </>
        )}
      </FormatSection>

      <FormatSection title="3-D Format" open={Boolean(bevel)}>
        <ChoiceRow label="Bevel" value={bevel?.kind ?? ''} options={BEVEL_NAMES} onChange={chooseBevel} />
        {bevel && (
          <SliderRow
            label="Size"
            value={bevel.size ?? 6}
            min={1}
            max={30}
            suffix="pt"
            onChange={(size, pace) => adjust('bevel', { size }, pace)}
          />
        )}
      </FormatSection>

      <FormatSection title="3-D Rotation" open={Boolean(rot3d)}>
        <ChoiceRow
          label="Presets"
          value={rotation}
          options={rotation === CUSTOM ? [...ROTATIONS, [CUSTOM, 'Custom']] : ROTATIONS}
          onChange={id => id !== CUSTOM && chooseRotation(id)}
        />
        {rot3d && (
          <>
            <SliderRow
              label="X rotation"
              value={rot3d.y ?? 0}
              min={-89}
              max={89}
              suffix="°"
              onChange={(y, pace) => turn({ y }, pace)}
            />
            <SliderRow
              label="Y rotation"
              value={rot3d.x ?? 0}
              min={-89}
              max={89}
              suffix="°"
              onChange={(x, pace) => turn({ x }, pace)}
            />
            <SliderRow
              label="Z rotation"
              value={rot3d.z ?? 0}
              max={359}
              suffix="°"
              onChange={(z, pace) => turn({ z }, pace)}
            />
            <Checkbox
              label="Keep text flat"
              checked={Boolean(rot3d.flatText)}
              onChange={flatText => adjust('rot3d', { flatText })}
            />
          </>
        )}
      </FormatSection>

      <FormatSection title="Sketch" open={Boolean(sketch)}>
        <Checkbox
          label="Hand-drawn look"
          checked={Boolean(sketch)}
          onChange={on => changeEffects({ sketch: on ? { amount: 1.6, fill: true } : null })}
        />
        {sketch && (
          <>
            <SliderRow
              label="Amount"
              value={sketch.amount ?? 1.6}
              min={0.5}
              max={6}
              step={0.1}
              suffix="pt"
              onChange={(amount, pace) => adjust('sketch', { amount }, pace)}
            />
            <Checkbox
              label="Hatched fill"
              checked={Boolean(sketch.fill)}
              onChange={fill => adjust('sketch', { fill })}
            />
          </>
        )}
      </FormatSection>
    </>
  );
}
