// Tests that need no window run one file after the other in the same process, with all that the program consists of.
// Each file begins with a window that was just opened.
import { vi } from 'vitest';
import { initialState } from '../src/app/core/store/state.ts';
import { store } from '../src/app/core/store/store.ts';
import { setBridge } from '../src/app/lib/bridge.ts';
import '../src/app/program.ts';

vi.useRealTimers();
vi.restoreAllMocks();
vi.unstubAllGlobals();
setBridge(undefined);
Object.assign(store, initialState());
