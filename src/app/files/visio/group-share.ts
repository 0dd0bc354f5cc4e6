/**
 * The formula by which a member of a group is stretched with it. Formulas of people and of other programs name the group
 * first.
 */
export const groupShare = (group: number, side: 'Width' | 'Height', part: string): string =>
  `${part}*Sheet.${group}!${side}`;

export const isGroupShare = (formula: string): boolean => /^-?[\d.]+\*Sheet\.\d+!(?:Width|Height)$/.test(formula);
