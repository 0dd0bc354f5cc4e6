import type { ColorRef } from './style.ts';

export interface ThemeColors {
  dk1: string;
  lt1: string;
  dk2: string;
  lt2: string;
  /** Six colours. */
  accents: string[];
  hlink: string;
}

export type EffectFamily = 'flat' | 'shadow' | 'soft' | 'bold' | 'gloss' | 'sketch';

export interface ThemeConnector {
  route: 'rightAngle' | 'curved' | 'straight';
  /** Line end number. */
  arrow: number;
  /** Points. */
  weight: number;
  color?: ColorRef;
  /** Inches. */
  rounding?: number;
}

export interface Theme {
  id: string;
  name: string;
  font: string;
  colors: ThemeColors;
  variants: { name: string; color: string }[];
  effects: EffectFamily;
  connector: ThemeConnector;
  /** Points. */
  lineWeight?: number;
  /** Inches. */
  rounding?: number;
  group?: string;
}

/** The theme that a document or page names, with parts that may come from others. */
export interface ThemeRef {
  id: string;
  variant?: number;
  /** A theme id, or "custom:" and JSON. */
  colors?: string;
  effects?: string;
  connectors?: string;
  embellishment?: number;
  /** On the document's reference only: new shapes take the theme. */
  applyToNew?: boolean;
}

/** What drawing code reads. */
export interface ResolvedTheme {
  def: Theme;
  colors: ThemeColors;
  /** The chosen variant's colour. */
  variant: string;
  font: string;
  effects: EffectFamily;
  connector: ThemeConnector;
  embellishment: number;
  lineWeight: number;
  rounding: number;
}
