/*
 * Shows and edits a shape's shadow. The offset is stored as dx and dy but offered as an angle and
 * a distance, so the rows convert it for display and withShadow converts it back. Choosing a type
 * can create a shadow, while the other rows change only shadows that are shown.
 */
import type { Effects } from '../../core/types/index.ts';
import { rounded } from '../../lib/round.ts';
import { type Option, RadioGroup } from '../../ui/form-controls.tsx';
import { ColorRow, PercentRow, SliderRow } from './format-controls.tsx';
import { changeEffects, type Pace } from './format-edits.ts';

type Shadow = NonNullable<Effects['shadow']>;

/**
 * Both a missing type and the type "none" count as no shadow.
 */
const isShown = (shadow: Shadow | undefined): shadow is Shadow => Boolean(shadow?.type) && shadow!.type !== 'none';

const FIRST: Shadow = { type: 'outer', color: '#000000', transparency: 0.6, dx: 3, dy: 3, blur: 4 };

export interface ShadowChange extends Pick<Shadow, 'color' | 'transparency' | 'blur'> {
  /** Points. */
  distance?: number;
  /** Degrees, downwards from the right. */
  angle?: number;
}

const distanceOf = ({ dx = 0, dy = 0 }: Shadow) => Math.hypot(dx, dy);
/**
 * The result lies between -180 and 180, and is 0 for no offset. With dx 0 and dy 3 it is 90,
 * straight down.
 */
const angleOf = ({ dx = 0, dy = 0 }: Shadow) => (Math.atan2(dy, dx) * 180) / Math.PI;

/** A shadow with some of its values changed; the others stay. */
function withShadow(shadow: Shadow, { distance, angle, ...values }: ShadowChange): Shadow {
  // Without a new angle or distance, dx and dy stay exactly as stored and aren't rounded by the
  // conversion.
  if (distance === undefined && angle === undefined) return { ...shadow, ...values };
  // The half that isn't given comes from the present offset: dx 3 and dy 4 with a distance of 10
  // become 6 and 8.
  const far = distance ?? distanceOf(shadow);
  const radians = ((angle ?? angleOf(shadow)) * Math.PI) / 180;
  return { ...shadow, ...values, dx: far * Math.cos(radians), dy: far * Math.sin(radians) };
}

/** Changes the shadows that there are. */
const changeShadow = (change: ShadowChange, pace?: Pace) =>
  changeEffects(({ shadow }) => (isShown(shadow) ? { shadow: withShadow(shadow, change) } : undefined), pace);

const TYPES: readonly Option<string>[] = [
  ['none', 'No shadow'],
  ['outer', 'Outer shadow'],
  ['inner', 'Inner shadow'],
];

const chooseType = (type: string) =>
  changeEffects(({ shadow }) => {
    if (type === 'none') return { shadow: { type, dx: 0, dy: 0, blur: 0 } };
    // A new shadow keeps the 45 degrees of FIRST at a distance of 3, so dx and dy are each about
    // 2.12.
    return { shadow: isShown(shadow) ? { ...shadow, type } : { ...withShadow(FIRST, { distance: 3 }), type } };
  });

/**
 * The angle is brought into the slider's range of 0 to 359: -45 shows as 315, and -0.4 as 0 rather
 * than 360.
 */
export function ShadowRows({ shadow }: { shadow: Effects['shadow'] }) {
  if (!isShown(shadow)) return <RadioGroup value="none" options={TYPES} onChange={chooseType} />;
  const { type, color = '#000000', transparency = 0.6, blur = 0 } = shadow;
  return (
    <>
      <RadioGroup value={type} options={TYPES} onChange={chooseType} />
      <ColorRow label="Color" value={color} onChange={(to, pace) => changeShadow({ color: to ?? '#000000' }, pace)} />
      <PercentRow
        label="Transparency"
        value={transparency}
        onChange={(to, pace) => changeShadow({ transparency: to }, pace)}
      />
      <SliderRow
        label="Blur"
        value={blur}
        max={40}
        suffix="pt"
        onChange={(to, pace) => changeShadow({ blur: to }, pace)}
      />
      <SliderRow
        label="Angle"
        value={Math.round(angleOf(shadow) + 360) % 360}
        max={359}
        suffix="°"
        onChange={(to, pace) => changeShadow({ angle: to }, pace)}
      />
      <SliderRow
        label="Distance"
        value={rounded(distanceOf(shadow), 1)}
        max={40}
        step={0.5}
        suffix="pt"
        onChange={(to, pace) => changeShadow({ distance: to }, pace)}
      />
    </>
  );
}
