/*
 * Ties each method of the bridge that goes to the host to the name of its message, so that both
 * sides can take it from one place. Requests go from a page to the host and events come back to
 * listeners, each kind with its own table. The types are derived from `Bridge`: a method added
 * there fails to compile until it has an entry in `REQUESTS` or is named among the event or page
 * methods. The names themselves are plain strings, so the compiler doesn't notice two requests
 * that share one.
 */
import type { Bridge } from './bridge.ts';

/**
 * The nested groups are flattened, because a group is no method itself: `spell` gives way to
 * "spell.add", "spell.list" and so on, which are the keys in the tables.
 */
type Method =
  | Exclude<keyof Bridge, 'spell' | 'thesaurus'>
  | `spell.${keyof Bridge['spell']}`
  | `thesaurus.${keyof Bridge['thesaurus']}`;

/**
 * Listed by hand, and taken out of the keys of `REQUESTS`. A subscription left out here is
 * demanded there as a request; one that is listed must have an entry in `EVENTS`. A name may stand
 * in both tables for the two directions, as "doc:sync" does for `docSync` and `onDocSync`.
 */
type EventMethod =
  | 'onRequestClose'
  | 'onEnding'
  | 'onUpdate'
  | 'onDocSync'
  | 'onLend'
  | 'onPeers'
  | 'onFileTaken'
  | 'onDictionaryProgress'
  | 'spell.onChanged'
  | 'thesaurus.onProgress';

/** What a page does for itself; see `shell/page-script.ts`. */
type PageMethod = 'setTitle' | 'setLook' | 'clipWrite' | 'clipRead' | 'pathFor' | 'readFile' | 'closeMessage';

/** The request behind each method of the bridge. */
export const REQUESTS: Record<Exclude<Method, EventMethod | PageMethod>, string> = {
  info: 'app:info',
  getSettings: 'settings:get',
  setSettings: 'settings:set',
  getRecent: 'recent:get',
  setRecent: 'recent:set',
  addRecent: 'recent:add',
  openDialog: 'dialog:open',
  saveDialog: 'dialog:save',
  folderDialog: 'dialog:folder',
  message: 'dialog:message',
  readText: 'file:readText',
  writeFile: 'file:write',
  giveUpWrite: 'file:giveUp',
  copyFile: 'file:copy',
  exists: 'file:exists',
  stat: 'file:stat',
  list: 'file:list',
  mkdir: 'file:mkdir',
  deleteFile: 'file:delete',
  openExternal: 'shell:open',
  showItem: 'shell:showItem',
  openPath: 'shell:openPath',
  closeConfirmed: 'win:closeConfirmed',
  newWindow: 'win:new',
  mirrorInit: 'win:mirrorInit',
  lend: 'win:lend',
  setSession: 'win:setSession',
  sessionPeers: 'win:sessionPeers',
  docSync: 'doc:sync',
  setFile: 'win:setFile',
  windowWith: 'win:withFile',
  listWindows: 'win:list',
  focusWindow: 'win:focus',
  arrangeWindows: 'win:arrange',
  fullScreen: 'win:fullscreen',
  devTools: 'win:devtools',
  printToPDF: 'print:pdf',
  print: 'print:print',
  printers: 'print:printers',
  clipWriteEmf: 'clip:writeEmf',
  recoverSave: 'recover:save',
  recoverClear: 'recover:clear',
  recoverList: 'recover:list',
  recoverDir: 'recover:dir',
  recoverLost: 'recover:lost',
  netGet: 'net:get',
  netCrawl: 'net:crawl',
  openUpdate: 'update:open',
  'spell.add': 'spell:add',
  'spell.list': 'spell:list',
  'spell.remove': 'spell:remove',
  dictionaries: 'spell:dictionaries',
  dictionary: 'spell:dictionary',
  installDictionary: 'spell:install',
  removeDictionary: 'spell:uninstall',
  'thesaurus.status': 'thes:status',
  'thesaurus.install': 'thes:install',
  'thesaurus.remove': 'thes:remove',
  'thesaurus.lookup': 'thes:lookup',
};

/** The event behind each subscription. */
export const EVENTS: Record<EventMethod, string> = {
  onRequestClose: 'request-close',
  onEnding: 'ending',
  onUpdate: 'update-available',
  onDocSync: 'doc:sync',
  onLend: 'doc:lend',
  onPeers: 'win:peers',
  onFileTaken: 'file:taken',
  onDictionaryProgress: 'spell:progress',
  'spell.onChanged': 'spell:changed',
  'thesaurus.onProgress': 'thes:progress',
};
