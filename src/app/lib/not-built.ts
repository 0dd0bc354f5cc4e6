/** Stands in the body of a function whose signature others already use. */
export function notBuilt(name: string): never {
  throw new Error(`${name} is not built yet`);
}
