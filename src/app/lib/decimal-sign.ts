let sign: string | undefined;

/** The sign between whole numbers and fractions where the user lives. */
export const decimalSign = (): string => {
  sign ??= new Intl.NumberFormat().formatToParts(1.5).find(({ type }) => type === 'decimal')?.value ?? '.';
  return sign;
};

/** A number that was written with a point, as the user writes it. */
export const withDecimalSign = (number: string): string => number.replace('.', decimalSign());
