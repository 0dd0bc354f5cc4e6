import { store } from '../../core/store/store.ts';

/** Inches that layouts leave between shapes of the current page. */
export const pageSpacing = (): number => store.docPage.layout.spacing ?? 0.75;
