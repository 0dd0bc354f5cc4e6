/**
 * What an editor window can ask of the host: the only way from a page to files, windows, the clipboard, printers and
 * the network. Both sides import this file, and nothing else of each other.
 */

/** Bytes as the host gives them. Requests take any `Uint8Array`. */
export type Bytes = Uint8Array<ArrayBuffer>;

/** Ends a subscription; other listeners of the same event stay. */
export type Unsubscribe = () => void;

export interface AppInfo {
  version: string;
  /** Node's name of the operating system: "linux", "darwin" or "win32". */
  platform: string;
  /** Installed from the Microsoft Store. */
  store: boolean;
  /** False when run from the sources. */
  packaged: boolean;
  /** The settings folder. */
  userData: string;
  /** The folder "Orvandel" in the user's documents, and two folders in it. */
  documents: string;
  myShapes: string;
  templates: string;
  /** Address of the product's web site, without a slash at its end. */
  website: string;
  /** Automation mode. */
  test: boolean;
  /** The user's name at the operating system. */
  user: string;
  /** Versions of what runs the host and of the web engine that shows the windows. */
  shellVersion: string;
  engineVersion: string;
}

export interface RecentEntry {
  path: string;
  name: string;
  /** Milliseconds since 1970. */
  time: number;
  pinned?: boolean;
}

export interface FileFilter {
  name: string;
  /** Without dots; "*" stands for every file. */
  extensions: string[];
}

export interface OpenDialogOptions {
  /** "Open" when missing. */
  title?: string;
  /** The folder or file to begin at; the last folder used when missing. */
  defaultPath?: string;
  /** Every kind of drawing when missing. */
  filters?: FileFilter[];
  multi?: boolean;
}

export interface SaveDialogOptions {
  /** "Save As" when missing. */
  title?: string;
  /** The proposed file name; "Drawing1" when missing. */
  name?: string;
  dir?: string;
  filters?: FileFilter[];
}

export interface MessageBoxOptions {
  type?: 'question' | 'info' | 'warning' | 'error';
  message: string;
  detail?: string;
  /** One button "OK" when missing. */
  buttons?: string[];
  /** Index of the button that Enter presses. */
  defaultId?: number;
  /** Index of the button that Escape gives. */
  cancelId?: number;
  /** By which `closeMessage` finds it. */
  name?: string;
}

export interface FileStat {
  size: number;
  /** Time of the last change in milliseconds since 1970; may have a fraction. */
  mtime: number;
  /** Its number on its disk: another file that takes its place has another one. */
  ino?: number;
  /** It may be run as a program; systems that tell by the extension say nothing. */
  program?: true;
  /** It can't be replaced. */
  readOnly?: true;
  /** It is a folder. */
  folder?: true;
}

/**
 * What a file is to hold when that is too large to be made at once: the host asks for one piece after the other while it
 * writes them.
 */
export interface MadeContent {
  readonly length: number;
  subarray(start: number, end: number): Uint8Array;
  /** Parts that needn't be asked for where a file on the disk still has them, in their order. */
  readonly known?: readonly KnownPart[];
}

/** Some bytes of a content, which files had when the page last read or wrote them. */
export interface KnownPart {
  at: number;
  length: number;
  /** CRC-32 of these bytes. */
  checksum: number;
  places: KnownPlace[];
}

export interface KnownPlace {
  path: string;
  at: number;
  /** Of a file that other programs write: when it last changed, as `FileStat` has it. One that did since isn't looked at. */
  mtime?: number;
}

export interface WindowInfo {
  id: number;
  title: string;
}

/** How the user wants windows, with colours as "#rrggbb". */
export interface WindowLook {
  theme: string;
  /** Around the panes. */
  window: string;
  titleBar: string;
}

/** A drawing on its way to other windows that show it. */
export interface SharedDrawing {
  session: string;
  /** Names this state of the drawing: the host lets one follow the other, so that all windows have the same. */
  state: string;
  path: string | null;
  name: string;
  format: string;
  dirty: boolean;
  /** Whether the drawing's macros may run. */
  trusted?: boolean;
  /** What the editor knows of the drawing's file; the host hands it on unread. */
  disk: unknown;
}

/** What a new window on the same drawing starts with. */
export interface MirrorInit extends SharedDrawing {
  /** The document; the host hands it on unread. */
  doc: unknown;
  /** Parts of earlier states that aren't sent again; the host hands them on unread. */
  had?: unknown;
  /** Where the new window gets the large pictures, which are not in the document. */
  pictures?: string;
  /** What changed while the window was opened, oldest first. */
  missed?: DocSyncMessage[];
  pageId: string;
  /** The new window's number, shown in its title. */
  no: number;
  zoom: number;
  scroll: { x: number; y: number };
}

export interface DocSyncMessage extends SharedDrawing {
  /** The state that was changed. */
  after: string;
  /** What is different in the document; the host hands it on unread. Null when only the file is another. */
  change: unknown;
  /** Where the other windows get the large pictures, which are not in the change. */
  pictures?: string;
  /** Name of the step that Undo shows. */
  label: string;
}

export interface PrintJobOptions {
  /** The page's style sheet, with its `@page` rules. */
  css?: string;
  /** PDF only: an outline made from the headings, and a tagged document. */
  outline?: boolean;
  /** Print without the system's dialog. */
  silent?: boolean;
  /** A printer's `name`; the system's default printer when missing. */
  printer?: string;
  copies?: number;
  /** What the printer's queue calls the job. */
  title?: string;
  landscape?: boolean;
  /** Only false prints in grey. */
  color?: boolean;
  pageSize?: string;
}

export interface PrintResult {
  /** Whether the printer took the job. */
  ok: boolean;
  err: string;
}

export interface PrinterInfo {
  name: string;
  displayName: string;
  isDefault: boolean;
}

/** What a copy puts on the clipboard. */
export interface ClipContents {
  text?: string;
  html?: string;
  /** A Base64 data address of a picture. */
  image?: string;
  /** Copied shapes as JSON. */
  shapes?: string;
}

/** What is found on the clipboard; texts are empty and the others null when it has none. */
export interface ClipFound {
  shapes: string | null;
  text: string;
  html: string;
  svg: string;
  image: string | null;
  /** Name of every format on the clipboard. */
  formats: string[];
}

export interface RecoverEntry {
  /** Id of the document. */
  id: string;
  /** File name of the drawing. */
  name: string;
  /** Milliseconds since 1970. */
  time: number;
  /** The recoverable copy. */
  path: string;
  /** It is from before the program was started, and was not offered yet. */
  isEarlier?: true;
  /** There is no copy: this is the file that was open. */
  isFile?: true;
}

export interface NetBytes {
  mime: string;
  data: Bytes;
}

/** The answer of `netGet` for each form that it can be asked for. */
export interface NetAnswers {
  json: unknown;
  text: string;
  bytes: NetBytes;
}

export interface CrawlResult {
  /** HTTP status; 0 when there was no answer, with the reason in `error`. */
  status: number;
  /** The address after redirects. */
  url: string;
  /** Content type in lower case. */
  type?: string;
  size?: number;
  /** The page's text, when it is one and was read with GET; at most 2 MB. */
  text?: string;
  error?: string;
}

export interface UpdateNotice {
  version: string;
  notes: string;
  store: boolean;
}

export interface DictionaryStatus {
  /** Language code. */
  code: string;
  name: string;
  kb: number;
  license: string;
  installed: boolean;
}

export interface DictionaryFiles {
  aff: Bytes;
  dic: Bytes;
}

export interface InstallResult {
  ok: boolean;
  error?: string;
}

export interface DownloadProgress {
  /** Language code of a dictionary. */
  code?: string;
  /** Bytes. */
  done: number;
  total: number;
}

export interface ThesaurusStatus {
  installed: boolean;
  mb: number;
  source: string;
}

export interface ThesaurusSense {
  gloss: string;
  words: string[];
  antonyms: string[];
}

export interface ThesaurusEntry {
  /** "noun", "verb", "adj" or "adv". */
  pos: string;
  lemma: string;
  senses: ThesaurusSense[];
}

export interface Bridge {
  info(): Promise<AppInfo>;

  /** The settings that were stored, to be laid over the defaults; an empty record when none were. */
  getSettings(): Promise<object>;
  /** Puts the given settings over the stored ones. */
  setSettings(partial: object): Promise<true>;

  getRecent(): Promise<RecentEntry[]>;
  /** Replaces the list. */
  setRecent(list: RecentEntry[]): Promise<true>;
  /** Puts a file first and gives the new list. */
  addRecent(file: { path: string; name: string }): Promise<RecentEntry[]>;

  /** Dialogs give null when cancelled. */
  openDialog(options: OpenDialogOptions & { multi: true }): Promise<string[] | null>;
  openDialog(options?: OpenDialogOptions & { multi?: false }): Promise<string | null>;
  saveDialog(options?: SaveDialogOptions): Promise<string | null>;
  folderDialog(): Promise<string | null>;
  /** The index of the pressed button. */
  message(options: MessageBoxOptions): Promise<number>;
  /** Takes away a message that has lost its point, as Escape does. */
  closeMessage(name: string): Promise<void>;

  /** Reading and writing reject with the system's message. */
  readFile(path: string): Promise<Bytes>;
  /** The file as UTF-8 text. */
  readText(path: string): Promise<string>;
  /**
   * Makes missing folders; a failed write leaves the old file as it was. One that may be given up has a name. With `seen`
   * it fails when another program has written the file since it was like that.
   */
  writeFile(path: string, data: string | MadeContent, name?: string, seen?: FileStat): Promise<true>;
  /** What is written under this name fails, however late its disk answers, unless it is in place already. */
  giveUpWrite(name: string): Promise<void>;
  /** Writes what one file holds to another. */
  copyFile(from: string, to: string): Promise<true>;
  exists(path: string): Promise<boolean>;
  /** Null when the file cannot be read. */
  stat(path: string): Promise<FileStat | null>;
  /** Full paths of a folder's entries, those with one of the extensions (lower-case, with dot) when given. */
  list(folder: string, extensions?: string[]): Promise<string[]>;
  mkdir(folder: string): Promise<true>;
  deleteFile(path: string): Promise<boolean>;

  /** Opens an http, https or mailto address with the system; ignores any other. */
  openExternal(address: string): Promise<void>;
  /** Shows the file in the system's file manager. */
  showItem(path: string): Promise<void>;
  /** Opens the file with its own program; gives the system's error text, empty on success. */
  openPath(path: string): Promise<string>;

  setTitle(title: string): Promise<void>;
  /** Closes this window for good: the answer to `onRequestClose`. */
  closeConfirmed(): Promise<void>;
  /** Opens a window on a file, on the drawing of this window, or an empty one. */
  newWindow(what?: string | { mirror: MirrorInit }): Promise<true>;
  /** What this window was opened with, the first time it asks. */
  mirrorInit(): Promise<MirrorInit | null>;
  /** Another window of the session has crashed and starts again: it is to get the drawing by `lend`. */
  onLend(listener: (window: number) => void): Unsubscribe;
  lend(window: number, drawing: MirrorInit): Promise<void>;
  /** Joins the windows that show one drawing; null leaves them. */
  setSession(session: string | null): Promise<true>;
  /** Tells how many other windows of the session there are, whenever that may have changed. */
  onPeers(listener: (others: number) => void): Unsubscribe;
  /** How many other windows of the session are going to stay open. */
  sessionPeers(): Promise<number>;
  /** Says in which file this window's drawing is kept. */
  setFile(path: string | null): Promise<void>;
  /** Another window that shows a file, when this one doesn't. */
  windowWith(path: string): Promise<number | null>;
  /** Another window has saved its drawing to the file of this one. */
  onFileTaken(listener: () => void): Unsubscribe;
  listWindows(): Promise<WindowInfo[]>;
  focusWindow(id: number): Promise<void>;
  arrangeWindows(how: 'cascade' | 'vertical' | 'horizontal'): Promise<void>;
  /** Gives the resulting state. */
  fullScreen(on: boolean): Promise<boolean>;
  /** Colours the window's own controls, and lets the next windows begin in the same look. */
  setLook(look: WindowLook): Promise<void>;
  devTools(): Promise<void>;

  /** HTML to the bytes of a PDF file. */
  printToPDF(html: string, options?: PrintJobOptions): Promise<Bytes>;
  print(html: string, options?: PrintJobOptions): Promise<PrintResult>;
  /** Null where the system has no printing service that takes files: there the browser's own dialog prints. */
  printers(): Promise<PrinterInfo[] | null>;

  /** False when there was nothing to write. */
  clipWrite(contents: ClipContents): Promise<boolean>;
  clipRead(): Promise<ClipFound>;
  /** Puts an enhanced metafile on the clipboard; false where that does not exist. */
  clipWriteEmf(bytes: Uint8Array): Promise<boolean>;

  /** Gives the path of the copy. With the drawing's file it is kept beside that: the usual folder can't be written. */
  recoverSave(id: string, name: string, content: MadeContent, file?: string): Promise<string>;
  recoverClear(id: string): Promise<true>;
  /** The drawings that can be recovered, without the given ones, which are open. */
  recoverList(openIds: string[]): Promise<RecoverEntry[]>;
  recoverDir(): Promise<string>;
  /**
   * The copies of what this window showed before it crashed, or another one that ended with it, or that the program left when it
   * ended the last time; null when nothing did. They are given once.
   */
  recoverLost(): Promise<RecoverEntry[] | null>;

  /** Reads an https address; rejects with a message for the user. */
  netGet<Form extends keyof NetAnswers>(address: string, form: Form): Promise<NetAnswers[Form]>;
  /** One request to any web site; never rejects. */
  netCrawl(address: string, method: 'HEAD' | 'GET'): Promise<CrawlResult>;
  /** Shows where the newer version is to be had. */
  openUpdate(): Promise<void>;

  /** The user's own words, the same in every window. */
  spell: {
    /** False for a refused word. */
    add(word: string): Promise<boolean>;
    list(): Promise<string[]>;
    remove(word: string): Promise<boolean>;
    /** Another window changed the words. */
    onChanged(listener: () => void): Unsubscribe;
  };
  dictionaries(): Promise<DictionaryStatus[]>;
  /** Null when it is not installed. */
  dictionary(code: string): Promise<DictionaryFiles | null>;
  installDictionary(code: string): Promise<InstallResult>;
  removeDictionary(code: string): Promise<boolean>;
  onDictionaryProgress(listener: (progress: DownloadProgress) => void): Unsubscribe;

  thesaurus: {
    status(): Promise<ThesaurusStatus>;
    install(): Promise<InstallResult>;
    remove(): Promise<true>;
    /** Null when it is not installed. */
    lookup(word: string): Promise<ThesaurusEntry[] | null>;
    onProgress(listener: (progress: DownloadProgress) => void): Unsubscribe;
  };

  /** The user wants to close the window; it stays until `closeConfirmed`. */
  onRequestClose(listener: () => void): Unsubscribe;
  /** The system ends the program: what is unsaved must be kept now. Ask nothing, then `closeConfirmed`. */
  onEnding(listener: () => void): Unsubscribe;
  onUpdate(listener: (notice: UpdateNotice) => void): Unsubscribe;
  /**
   * Sends a change of the drawing to the other windows of the session. Gives false when another window was first: its
   * change arrives before this answer.
   */
  docSync(message: DocSyncMessage): Promise<boolean>;
  onDocSync(listener: (message: DocSyncMessage) => void): Unsubscribe;

  /** Where a dropped file is on the disk; "" for a file that is not there. */
  pathFor(file: File): Promise<string>;
}
