export interface RotationPreset {
  /** Empty for no rotation. */
  id: string;
  label: string;
  /** Degrees. */
  x: number;
  y: number;
  z: number;
}

const preset = (id: string, label: string, x: number, y: number, z = 0): RotationPreset => ({ id, label, x, y, z });

/** The turns in space that are offered by name. */
export const ROTATION_PRESETS: readonly RotationPreset[] = [
  preset('', 'No Rotation', 0, 0),
  preset('isoLeftDown', 'Isometric: Left Down', 30, -45),
  preset('isoRightUp', 'Isometric: Right Up', -30, 45),
  preset('isoTopUp', 'Isometric: Top Up', 45, 35, 300),
  preset('isoBottomDown', 'Isometric: Bottom Down', -45, -35, 60),
  preset('offAxis1Left', 'Off Axis 1: Left', 0, -40),
  preset('offAxis1Right', 'Off Axis 1: Right', 0, 40),
  preset('offAxis1Top', 'Off Axis 1: Top', 40, 0),
  preset('offAxis2Left', 'Off Axis 2: Left', 15, -45),
  preset('offAxis2Right', 'Off Axis 2: Right', 15, 45),
  preset('perspectiveFront', 'Perspective: Front', 20, 0),
  preset('perspectiveLeft', 'Perspective: Left', 0, -30),
  preset('perspectiveRight', 'Perspective: Right', 0, 30),
  preset('perspectiveBelow', 'Perspective: Below', -30, 0),
  preset('obliqueTopLeft', 'Oblique: Top Left', 30, -30),
  preset('obliqueTopRight', 'Oblique: Top Right', 30, 30),
  preset('obliqueBottomLeft', 'Oblique: Bottom Left', -30, -30),
  preset('obliqueBottomRight', 'Oblique: Bottom Right', -30, 30),
];
