/** How many of a unit make an inch. */
export const PER_INCH = {
  in: 1,
  ft: 1 / 12,
  yd: 1 / 36,
  mi: 1 / 63360,
  mm: 25.4,
  cm: 2.54,
  m: 0.0254,
  km: 0.0000254,
  pt: 72,
  pc: 6,
} as const;

export type LengthUnit = keyof typeof PER_INCH;

export const isLengthUnit = (unit: string): unit is LengthUnit => Object.hasOwn(PER_INCH, unit);

/** Inches in a unit; 1 for one that isn't known. */
export const inchesIn = (unit: string): number => (isLengthUnit(unit) ? 1 / PER_INCH[unit] : 1);
