/** What the user sets in Options; kept by the host between starts. */
export interface Settings {
  userName: string;
  initials: string;
  /** Colour scheme of the window. */
  theme: 'colorful' | 'dark' | 'black' | 'white' | 'system';
  livePreview: boolean;
  miniToolbar: boolean;
  startScreen: boolean;
  defaultFormat: 'orvandel' | 'vsdx';
  autoRecoverMins: number;
  backupOnSave: boolean;
  templatesFolder: string;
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
  /** The customised ribbon. */
  ribbon?: unknown;
}

export const DEFAULT_SETTINGS: Settings = {
  userName: '',
  initials: '',
  theme: 'colorful',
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
