/*
 * True for exactly one selected item; none or several give false.
 */
import { store } from '../../../core/store/store.ts';

export const singleSelection = (): boolean => store.sel.length === 1;
