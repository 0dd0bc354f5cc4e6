import { usualUnits } from '../../lib/region.ts';
import { anything, flag, list, name, number, oneOf, record, table } from '../records/kind.ts';
import type { ViewSwitches } from './view-switches.ts';

/** The choices of the Snap & Glue dialog; the window's first ones hold where there is none. */
export type SnapGlue = {
  [Key in
    | 'snap'
    | 'glue'
    | 'dynamicGrid'
    | 'snapStrength'
    | 'snapTo'
    | 'glueTo'
    | 'snapExt']?: ViewSwitches[Key] extends object ? Partial<ViewSwitches[Key]> : ViewSwitches[Key];
};

/** What the user sets in Options; kept by the host between starts. */
export interface Settings {
  userName: string;
  initials: string;
  livePreview: boolean;
  miniToolbar: boolean;
  startScreen: boolean;
  defaultFormat: 'orvandel' | 'vsdx';
  autoRecoverMins: number;
  backupOnSave: boolean;
  templatesFolder: string;
  /** Of new drawings: as the user chose last, at first as in the region. */
  units: 'us' | 'metric';
  recentCount: number;
  undoLevels: number;
  selectPartial: boolean;
  autoZoomText: boolean;
  showDeveloper: boolean;
  /** Command ids on the Quick Access Toolbar. */
  qat: string[];
  hiddenTabs: string[];
  spelling: boolean;
  routeAround: boolean;
  showStatusBar: boolean;
  defaultTheme: string;
  screenTips: boolean;
  keyTips: boolean;
  screenTipStyle: 'full' | 'short' | 'none';
  liveDynamics: boolean;
  splitConnectors: boolean;
  unitAngle: 'deg' | 'rad';
  unitText: 'pt' | 'mm';
  unitDuration: 'd' | 'dh' | 'w' | 'h' | 'ed';
  searchAny: boolean;
  searchSort: 'relevance' | 'alpha';
  searchWarn: number;
  stencilTextSize: 'small' | 'normal' | 'large';
  defaultFolder: string;
  macroSecurity: 'notify' | 'disable' | 'enable';
  onlineFeatures: boolean;
  skipBackstage: boolean;
  /** The keys below have no default here: their readers give it. */
  updates?: boolean;
  /** Colour scheme of the window. */
  theme?: 'colorful' | 'dark' | 'black' | 'white' | 'contrast' | 'system';
  autoCorrect?: Record<string, unknown>;
  spellUpper?: boolean;
  spellNumbers?: boolean;
  spellInternet?: boolean;
  spellRepeated?: boolean;
  spellKjv?: boolean;
  proofLang?: string;
  vsdxTheme?: boolean;
  /** Points. */
  autoZoomBelow?: number;
  deleteConnectors?: boolean;
  /** What shapes snap and are glued to. */
  snapGlue?: SnapGlue;
  /** The printer that was chosen last. */
  printer?: string;
  /** The customised ribbon. */
  ribbon?: unknown;
}

export const DEFAULT_SETTINGS: Settings = {
  userName: '',
  initials: '',
  livePreview: true,
  miniToolbar: true,
  startScreen: true,
  defaultFormat: 'orvandel',
  autoRecoverMins: 5,
  backupOnSave: false,
  templatesFolder: '',
  units: 'us',
  recentCount: 25,
  undoLevels: 100,
  selectPartial: false,
  autoZoomText: true,
  showDeveloper: false,
  qat: ['save', 'undo', 'redo'],
  hiddenTabs: [],
  spelling: true,
  routeAround: true,
  showStatusBar: true,
  defaultTheme: 'orvandel',
  screenTips: true,
  keyTips: true,
  screenTipStyle: 'full',
  liveDynamics: true,
  splitConnectors: true,
  unitAngle: 'deg',
  unitText: 'pt',
  unitDuration: 'd',
  searchAny: false,
  searchSort: 'relevance',
  searchWarn: 100,
  stencilTextSize: 'normal',
  defaultFolder: '',
  macroSecurity: 'notify',
  onlineFeatures: true,
  skipBackstage: false,
};

const stored = record<Partial<Settings>>(
  {},
  {
    userName: name,
    initials: name,
    printer: name,
    theme: oneOf({ colorful: 1, dark: 1, black: 1, white: 1, contrast: 1, system: 1 }),
    livePreview: flag,
    miniToolbar: flag,
    startScreen: flag,
    defaultFormat: oneOf({ orvandel: 1, vsdx: 1 }),
    autoRecoverMins: number,
    backupOnSave: flag,
    templatesFolder: name,
    units: oneOf({ us: 1, metric: 1 }),
    recentCount: number,
    undoLevels: number,
    selectPartial: flag,
    autoZoomText: flag,
    showDeveloper: flag,
    qat: list(name),
    hiddenTabs: list(name),
    spelling: flag,
    routeAround: flag,
    showStatusBar: flag,
    defaultTheme: name,
    screenTips: flag,
    keyTips: flag,
    screenTipStyle: oneOf({ full: 1, short: 1, none: 1 }),
    liveDynamics: flag,
    splitConnectors: flag,
    unitAngle: oneOf({ deg: 1, rad: 1 }),
    unitText: oneOf({ pt: 1, mm: 1 }),
    unitDuration: oneOf({ d: 1, dh: 1, w: 1, h: 1, ed: 1 }),
    searchAny: flag,
    searchSort: oneOf({ relevance: 1, alpha: 1 }),
    searchWarn: number,
    stencilTextSize: oneOf({ small: 1, normal: 1, large: 1 }),
    defaultFolder: name,
    macroSecurity: oneOf({ notify: 1, disable: 1, enable: 1 }),
    onlineFeatures: flag,
    skipBackstage: flag,
    updates: flag,
    autoCorrect: table(anything),
    spellUpper: flag,
    spellNumbers: flag,
    spellInternet: flag,
    spellRepeated: flag,
    spellKjv: flag,
    proofLang: name,
    vsdxTheme: flag,
    autoZoomBelow: number,
    deleteConnectors: flag,
    snapGlue: record<SnapGlue>(
      {},
      {
        snap: flag,
        glue: flag,
        dynamicGrid: flag,
        snapStrength: number,
        snapTo: table(flag),
        glueTo: table(flag),
        snapExt: record<NonNullable<SnapGlue['snapExt']>>(
          {},
          {
            boxExt: flag,
            centerAxes: flag,
            segEnd: flag,
            segMid: flag,
            linear: flag,
            curve: flag,
            perp: flag,
            ellipseCenter: flag,
            isometric: flag,
            isoAngle: number,
          },
        ),
      },
    ),
    ribbon: anything,
  },
);

/** The settings from what was stored; what is missing or of a wrong kind is as it was at first. */
export const settingsFrom = (value: unknown): Settings => ({
  ...DEFAULT_SETTINGS,
  units: usualUnits(),
  ...stored(value, []),
});

/** The switches of a window's view with what was kept of the Snap & Glue dialog. */
export const withSnapGlue = (
  view: ViewSwitches,
  { snapTo, glueTo, snapExt, ...rest }: SnapGlue = {},
): ViewSwitches => ({
  ...view,
  ...rest,
  snapTo: { ...view.snapTo, ...snapTo },
  glueTo: { ...view.glueTo, ...glueTo },
  snapExt: { ...view.snapExt, ...snapExt },
});
