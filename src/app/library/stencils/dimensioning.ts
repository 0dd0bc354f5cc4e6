import { type MasterOptions, makeLineMaster, makeMaster, pathGeom } from '../../core/catalogue/master.ts';
import type { Master, Point, Style } from '../../core/types/index.ts';
import { textBelow } from './master-parts.ts';
import type { StencilMasters } from './order.ts';

/** What a dimension line measures and how it is drawn. */
export interface DimensionData {
  kind: 'horizontal' | 'vertical' | 'aligned' | 'baseline' | 'ordinate' | 'radius' | 'diameter' | 'angle' | 'arc';
  /** With ticks (architectural, also when absent) or arrows (engineering). */
  style?: 'arch' | 'eng';
  /** Inches between the measured points and the dimension line; the sign chooses the side. */
  offset?: number;
  /** The measured axis of baseline and ordinate dimensions. */
  axis?: 'x' | 'y';
  /** The points between the ends of a baseline dimension, as fractions. */
  marks?: number[];
  /** Degrees of an angle or arc, 45 when absent. */
  sweep?: number;
  /** Codes of unit and precision; the page's choice when absent. */
  units?: string;
  precision?: string;
  /** In the typed text stands the number alone that is measured, without its unit. */
  isNumber?: boolean;
}

declare module '../../core/types/solution.ts' {
  interface SolutionData {
    dim?: DimensionData;
  }
}

const STYLE: Style = {
  fill: { type: 'none' },
  line: { color: '#404040', weight: 0.5 },
  char: { size: 8, color: '#202020' },
};

const straight: MasterOptions['conn'] = { route: 'straight', dynamic: false };

const CENTER_MARK = 'M0 12H9M15 12H24M12 0V9M12 15V24M10 12H14M12 10V14';

function dimensionMasters(style: 'arch' | 'eng'): Master[] {
  const dimension = (
    key: string,
    name: string,
    dim: DimensionData,
    [w, h]: [number, number],
    begin: Point,
    end: Point,
    words: string,
  ) =>
    makeLineMaster(`dim.${style}.${key}`, name, w, {
      h,
      begin,
      end,
      kw: `dimension measure ${name.toLowerCase()} ${words}`,
      conn: straight,
      style: STYLE,
      sol: { dim: { ...dim, style } },
    });
  const across = (key: string, name: string, dim: DimensionData, length: number, words: string) =>
    dimension(key, name, dim, [length, 0], { x: 0, y: 0 }, { x: 1, y: 0 }, words);
  const down = (key: string, name: string, dim: DimensionData, length: number, words: string) =>
    dimension(key, name, dim, [0, length], { x: 0, y: -0.5 }, { x: 0, y: 0.5 }, words);

  const marks = [0.35, 0.7];
  return [
    across('h', 'Horizontal', { kind: 'horizontal' }, 2, 'length width'),
    down('v', 'Vertical', { kind: 'vertical' }, 2, 'height'),
    dimension('aligned', 'Aligned', { kind: 'aligned' }, [2, 1], { x: 0, y: 0.5 }, { x: 1, y: -0.5 }, 'diagonal'),
    across('baseH', 'Horizontal Baseline', { kind: 'baseline', axis: 'x', marks }, 3, 'baseline running'),
    down('baseV', 'Vertical Baseline', { kind: 'baseline', axis: 'y', marks }, 3, 'baseline running'),
    across('ordH', 'Horizontal Ordinate', { kind: 'ordinate', axis: 'x', offset: 0.5 }, 2, 'ordinate datum'),
    dimension(
      'ordV',
      'Vertical Ordinate',
      { kind: 'ordinate', axis: 'y', offset: 0.5 },
      [0, 2],
      { x: 0, y: 0.5 },
      { x: 0, y: -0.5 },
      'ordinate datum',
    ),
    across('radius', 'Radius', { kind: 'radius' }, 1, 'circle arc'),
    across('diameter', 'Diameter', { kind: 'diameter' }, 2, 'circle'),
    across('angle', 'Angle', { kind: 'angle', sweep: 45 }, 1.5, 'degrees angular'),
    across('arc', 'Arc Length', { kind: 'arc', sweep: 60 }, 1.5, 'curve'),
    makeMaster(`dim.${style}.center`, 'Center Mark', pathGeom(24, 24, CENTER_MARK), 0.5, 0.5, {
      kw: 'center mark centerline circle',
      ...textBelow({ ...STYLE, line: { color: '#404040', weight: 0.5, pattern: 1 } }),
    }),
    makeLineMaster(`dim.${style}.leader`, 'Leader', 1.25, {
      h: 0.75,
      begin: { x: 0, y: 1 },
      end: { x: 1, y: 0 },
      kw: 'leader note annotation callout label',
      conn: { ...straight, textPos: 1, textOffset: { x: 0.3, y: 0 } },
      text: 'Note',
      style: { ...STYLE, line: { color: '#404040', weight: 0.5, beginArrow: style === 'arch' ? 7 : 4 } },
    }),
  ];
}

export const dimensioningStencils: StencilMasters = {
  dimArch: () => dimensionMasters('arch'),
  dimEng: () => dimensionMasters('eng'),
};
