/** What a caught error says, for the user to read. */
export const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
