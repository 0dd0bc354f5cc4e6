/** The weekdays that a week may begin with. */
export const FIRST_DAYS: readonly (readonly [weekday: number, name: string])[] = [
  [0, 'Sunday'],
  [1, 'Monday'],
  [6, 'Saturday'],
];
