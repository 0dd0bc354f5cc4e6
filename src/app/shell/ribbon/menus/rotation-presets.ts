export interface RotationPreset {
  /** Empty for no rotation. */
  id: string;
  label: string;
  /** Degrees. */
  x: number;
  y: number;
  z: number;
  /** The angle of view in degrees: what is nearer is larger. */
  perspective?: number;
}

const flat = (id: string, label: string, x: number, y: number, z = 0): RotationPreset => ({ id, label, x, y, z });
const deep = (id: string, label: string, x: number, y: number): RotationPreset => ({
  ...flat(id, label, x, y),
  perspective: 50,
});

/** The turns in space that are offered by name: the sides of a block as they are seen, and cards turned to one side. */
export const ROTATION_PRESETS: readonly RotationPreset[] = [
  flat('', 'No Rotation', 0, 0),
  flat('isoLeftDown', 'Isometric: Left Down', 35, 45),
  flat('isoRightUp', 'Isometric: Right Up', 35, -45),
  flat('isoTopUp', 'Isometric: Top Up', 35, 45, 300),
  flat('isoBottomDown', 'Isometric: Bottom Down', 35, -45, 60),
  flat('offAxis1Left', 'Off Axis 1: Left', 18, 64),
  flat('offAxis1Right', 'Off Axis 1: Right', 18, -26),
  flat('offAxis1Top', 'Off Axis 1: Top', 58, 26, 330),
  flat('offAxis2Left', 'Off Axis 2: Left', 18, 26),
  flat('offAxis2Right', 'Off Axis 2: Right', 18, -64),
  deep('perspectiveFront', 'Perspective: Front', 20, 0),
  deep('perspectiveLeft', 'Perspective: Left', 0, -30),
  deep('perspectiveRight', 'Perspective: Right', 0, 30),
  deep('perspectiveBelow', 'Perspective: Below', -30, 0),
  deep('obliqueTopLeft', 'Oblique: Top Left', 30, -30),
  deep('obliqueTopRight', 'Oblique: Top Right', 30, 30),
  deep('obliqueBottomLeft', 'Oblique: Bottom Left', -30, -30),
  deep('obliqueBottomRight', 'Oblique: Bottom Right', -30, 30),
];
