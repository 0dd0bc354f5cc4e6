import { store } from './store.ts';

/** The language tag that the drawing's text is written in: its own, else the user's choice, else the system's. */
export const proofLanguage = (): string =>
  store.doc.props.language || store.settings.proofLang || navigator.language || 'en-US';
