// The first thing that every command asks: is this Node new enough? It says so also in one that can run little else.

/** Why Node of a version, such as "20.19.4", can't run the commands, or undefined when it can. */
export function nodeProblem(version) {
  const [major, minor] = version.split('.').map(Number);
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return undefined;
  return `Orvandel needs Node.js 20.19 or later in 20, or 22.12 or later, and this is ${version}. Get a newer one from https://nodejs.org.`;
}

const problem = nodeProblem(process.versions.node);
if (problem) {
  console.error(problem);
  process.exit(1);
}
