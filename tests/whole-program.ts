// Tests that need no window run one file after the other in the same process, with all that the program consists of.
// Each file begins with a window that was just opened, and with nothing that others registered.
import { vi } from 'vitest';
import { initialState } from '../src/app/core/store/state.ts';
import { store } from '../src/app/core/store/store.ts';
import { setBridge } from '../src/app/lib/bridge.ts';
import { registerAnew } from './registered.ts';

vi.useRealTimers();
vi.restoreAllMocks();
vi.unstubAllGlobals();
setBridge(undefined);
registerAnew();
Object.assign(store, initialState());
