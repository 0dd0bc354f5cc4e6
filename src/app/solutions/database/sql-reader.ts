import type { Token } from './sql-tokens.ts';

/** The name of a table as a script states it, its schema first. */
export interface Name {
  path: string[];
  exact?: true;
}

/** Servers that fold other names keep the capitals of those in quotes. */
export const exactly = ({ kind, text }: Token): { exact?: true } =>
  kind === 'name' && text !== text.toLowerCase() ? { exact: true } : {};

/** Reads on in a list of tokens. */
export class SqlReader {
  private at = 0;
  constructor(private readonly tokens: readonly Token[]) {}

  private isWord(word: string, at: number): boolean {
    const token = this.tokens[at];
    return token?.kind === 'word' && token.text.toUpperCase() === word;
  }

  isNext(word: string): boolean {
    return this.isWord(word, this.at);
  }

  /** Goes over some words when they come next. */
  take(...words: string[]): boolean {
    if (!words.every((word, i) => this.isWord(word, this.at + i))) return false;
    this.at += words.length;
    return true;
  }

  takeOneOf(...words: string[]): boolean {
    return words.some(word => this.take(word));
  }

  isSign(sign: string): boolean {
    const { next } = this;
    return next?.kind === 'sign' && next.text === sign;
  }

  get next(): Token | undefined {
    return this.tokens[this.at];
  }

  get rest(): readonly Token[] {
    return this.tokens.slice(this.at);
  }

  skip(count = 1): void {
    this.at += count;
  }

  /** A name with its schema, if that stands before it. */
  name(): Name | undefined {
    const { next } = this;
    if (next?.kind !== 'word' && next?.kind !== 'name') return undefined;
    this.at++;
    const name = { path: [next.text], ...exactly(next) };
    if (!this.isSign('.')) return name;
    this.at++;
    const rest = this.name();
    return rest ? { ...rest, path: [next.text, ...rest.path] } : name;
  }

  /** What stands between the parentheses that come next, parted at its commas; nothing when they aren't closed. */
  list(): Token[][] | undefined {
    if (!this.isSign('(')) return undefined;
    const parts: Token[][] = [[]];
    let depth = 0;
    for (let at = this.at; at < this.tokens.length; at++) {
      const token = this.tokens[at]!;
      const sign = token.kind === 'sign' ? token.text : '';
      if (sign === ')' && --depth === 0) {
        this.at = at + 1;
        return parts.filter(part => part.length > 0);
      }
      if (sign === ',' && depth === 1) parts.push([]);
      else if (depth > 0) parts.at(-1)!.push(token);
      if (sign === '(') depth++;
    }
    return undefined;
  }

  /** The columns in the next parentheses, without their order and length. */
  columns(): string[] {
    return this.list()?.map(([first]) => first!.text) ?? [];
  }
}

/** Splits a statement at its commas outside of parentheses. */
export const partsOf = (tokens: readonly Token[]): Token[][] => {
  const sign = (text: string): Token => ({ kind: 'sign', text, spaced: false });
  return new SqlReader([sign('('), ...tokens, sign(')')]).list() ?? [];
};
