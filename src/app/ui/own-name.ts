import { store } from '../core/store/store.ts';

/** The user's name as it is written into the drawing; empty for one that is to name nobody. */
export const ownName = (): string => (store.doc.props.noPersonal ? '' : store.settings.userName);
