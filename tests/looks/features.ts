// What registers itself in the program.
import.meta.glob('../../src/app/{data,dialogs,exchange,schedule,solutions,speller}/**/index.ts', { eager: true });
