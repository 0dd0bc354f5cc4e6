const AGENT = 'orvandel';

/** Tells by the text of a site's robots.txt whether a path, with its query, may be read. */
export function robotsRules(text: string): (path: string) => boolean {
  const groups: { agents: string[]; rules: string[] }[] = [];
  let namesAgents = false;
  for (const line of text.split(/\r\n?|\n/)) {
    const [, key = '', value = ''] = /^\s*([\w-]+)\s*:\s*(.*?)\s*$/.exec(line.replace(/#.*/, '')) ?? [];
    const field = key.toLowerCase();
    if (field === 'user-agent') {
      if (!namesAgents) groups.push({ agents: [], rules: [] });
      groups.at(-1)!.agents.push(value.toLowerCase());
    } else if (field === 'disallow' && value) groups.at(-1)?.rules.push(value);
    if (field) namesAgents = field === 'user-agent';
  }
  const named = groups.filter(({ agents }) => agents.some(agent => agent.includes(AGENT)));
  const meant = named.length > 0 ? named : groups.filter(({ agents }) => agents.includes('*'));
  const rules = meant.flatMap(group => group.rules.map(matcher));
  return path => !rules.some(matches => matches(path));
}

/** A rule is the beginning of a path, in which "*" stands for anything; "$" at its end is the path's end. */
function matcher(rule: string): (path: string) => boolean {
  const isWhole = rule.endsWith('$');
  const [first = '', ...parts] = (isWhole ? rule.slice(0, -1) : rule).split('*');
  return path => {
    if (!path.startsWith(first)) return false;
    let at = first.length;
    for (const [i, part] of parts.entries()) {
      const isLast = i === parts.length - 1;
      const found = isWhole && isLast ? path.length - part.length : path.indexOf(part, at);
      if (found < at || !path.startsWith(part, found)) return false;
      at = found + part.length;
    }
    return !isWhole || at === path.length;
  };
}
