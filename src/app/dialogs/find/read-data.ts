import { shownData } from '../../core/cells/stored.ts';
import type { DataField } from '../../core/types/index.ts';

/** What people read of a value in the Shape Data window, and so look for: "21,5" where commas are decimal signs. */
export const readData = ({ key, type, value }: DataField): string => shownData({ key, label: '', type, value });
