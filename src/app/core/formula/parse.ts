import { tokenizeFormula, unexpected } from './tokenize.ts';
import type { FormulaNode, FormulaToken } from './types.ts';
import { fromBase, UNIT_ABBREVIATIONS } from './units.ts';

const MAX_CACHED = 4000;
const parsed = new Map<string, FormulaNode>();

const COMPARISONS = new Set(['=', '<>', '<', '>', '<=', '>=']);
const EMPTY: FormulaNode = { t: 'str', v: '' };

/** The syntax tree of formula text, with or without its "=". Throws with a message for the user. */
export function parseFormula(text: string): FormulaNode {
  const known = parsed.get(text);
  if (known) return known;
  let body = text.trim();
  if (body.startsWith('=')) body = body.slice(1);
  const same = parsed.get(body);
  if (same) return same;
  const tree = new Parser(tokenizeFormula(body)).formula();
  if (parsed.size > MAX_CACHED) parsed.clear();
  parsed.set(body, tree);
  return tree;
}

/** Whether a formula keeps its cell when the user edits the cell directly. */
export function isGuardFormula(text: string): boolean {
  return /^\s*=?\s*(?:THEME)?GUARD\s*\(/i.test(text);
}

/** Recursive descent: each method reads one level of precedence, loosest first. */
class Parser {
  private at = 0;

  constructor(private readonly tokens: FormulaToken[]) {}

  /** The next one; the last is an "end", which nothing passes. */
  private get token(): FormulaToken {
    return this.tokens[this.at]!;
  }

  formula(): FormulaNode {
    const tree = this.comparison();
    const rest = this.token;
    if (rest.t !== 'end') throw new Error(`Unexpected "${tokenText(rest)}" after the end of the formula.`);
    return tree;
  }

  private isOperator(v: string): boolean {
    const { token } = this;
    return token.t === 'op' && token.v === v;
  }

  private takeOperator(...choices: string[]): string | undefined {
    const { token } = this;
    if (token.t !== 'op' || !choices.includes(token.v)) return undefined;
    this.at++;
    return token.v;
  }

  private comparison(): FormulaNode {
    let a = this.concatenation();
    for (;;) {
      const { token } = this;
      if (token.t !== 'op' || !COMPARISONS.has(token.v)) return a;
      this.at++;
      a = { t: 'bin', op: token.v, a, b: this.concatenation() };
    }
  }

  private concatenation(): FormulaNode {
    let a = this.additive();
    while (this.takeOperator('&')) a = { t: 'bin', op: '&', a, b: this.additive() };
    return a;
  }

  private additive(): FormulaNode {
    let a = this.multiplicative();
    for (let op = this.takeOperator('+', '-'); op; op = this.takeOperator('+', '-')) {
      a = { t: 'bin', op, a, b: this.multiplicative() };
    }
    return a;
  }

  private multiplicative(): FormulaNode {
    let a = this.power();
    for (let op = this.takeOperator('*', '/'); op; op = this.takeOperator('*', '/')) {
      a = { t: 'bin', op, a, b: this.power() };
    }
    return a;
  }

  private power(): FormulaNode {
    const a = this.unary();
    return this.takeOperator('^') ? { t: 'bin', op: '^', a, b: this.power() } : a;
  }

  private unary(): FormulaNode {
    if (this.takeOperator('-')) return { t: 'neg', a: this.unary() };
    if (this.takeOperator('+')) return this.unary();
    let a = this.primary();
    while (this.takeOperator('%')) a = { t: 'pct', a };
    return a;
  }

  private primary(): FormulaNode {
    const { token } = this;
    if (token.t === 'end') throw new Error('The formula ends too soon.');
    this.at++;
    if (token.t === 'num') return { t: 'num', v: token.v, u: token.u };
    if (token.t === 'str') return { t: 'str', v: token.v };
    if (token.t === 'id') return this.named(token.v);
    if (token.v !== '(') throw unexpected(token.v);
    const inner = this.comparison();
    this.closeBracket();
    return inner;
  }

  private named(name: string): FormulaNode {
    const mark = name.lastIndexOf('!');
    if (mark < 0 && this.takeOperator('(')) return { t: 'call', name: name.toUpperCase(), args: this.args() };
    if (/^(true|false)$/i.test(name)) return { t: 'num', v: name.toLowerCase() === 'true' ? 1 : 0, u: 'bool' };
    const cell = name.slice(mark + 1).replace(/\[\d+\]$/, '');
    return mark < 0 ? { t: 'ref', cell } : { t: 'ref', sheet: name.slice(0, mark), cell };
  }

  private args(): FormulaNode[] {
    const args: FormulaNode[] = [];
    if (this.takeOperator(')')) return args;
    for (;;) {
      const leftOut = this.isOperator(',') || this.isOperator(')');
      args.push(leftOut ? EMPTY : this.comparison());
      if (!this.takeOperator(',')) break;
    }
    this.closeBracket();
    return args;
  }

  private closeBracket(): void {
    if (!this.takeOperator(')')) throw new Error('")" was expected.');
  }
}

function tokenText(token: FormulaToken): string {
  if (token.t === 'end') return '';
  if (token.t !== 'num') return token.v;
  const unit = UNIT_ABBREVIATIONS[token.u];
  return `${Number(fromBase(token.v, token.u).toPrecision(12))}${unit ? ` ${unit}` : ''}`;
}
