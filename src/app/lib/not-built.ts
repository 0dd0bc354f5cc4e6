/** Ends a function that others call already and that does nothing yet. The user reads what is not possible. */
export function notBuilt(what: string): never {
  throw new Error(`This version of Orvandel can't ${what} yet.`);
}
