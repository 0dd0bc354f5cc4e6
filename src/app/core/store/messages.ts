import { initialState, type StoreState, type Toast } from './state.ts';

export interface Messages extends StoreState {}

/** The state of a window, with all who are told when it changes: its views, and the user. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor fills every field of the state
export class Messages {
  private readonly listeners = new Set<() => void>();
  private emitQueued = false;

  constructor() {
    Object.assign(this, initialState());
  }

  /** Calls the listener after every change; gives a function that ends it. */
  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  /** Notifies once, after the code that is running. */
  emit(): void {
    if (this.emitQueued) return;
    this.emitQueued = true;
    queueMicrotask(() => this.emitQueued && this.emitNow());
  }

  emitNow(): void {
    this.emitQueued = false;
    for (const listener of [...this.listeners]) listener();
  }

  /** Shows a text for four seconds. */
  showToast(text: string, kind: Toast['kind'] = 'info'): void {
    this.toast = { text, kind, id: Date.now() };
    this.emit();
    setTimeout(() => {
      if (!this.toast || Date.now() - this.toast.id < 3900) return;
      this.toast = null;
      this.emit();
    }, 4000);
  }
}
