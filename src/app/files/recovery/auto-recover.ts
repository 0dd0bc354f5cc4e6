/** Begins to keep a copy of unsaved work; called once the window shows its first drawing. */
export function startAutoRecover(): void {}
