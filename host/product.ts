import { version } from '../package.json';

export const VERSION: string = version;

/** Serves "update.json" and the download page. */
export const WEBSITE = 'https://orvandel.quendrix.com';

/** Where a copy from the Microsoft Store is updated. */
export const STORE_PAGE = 'ms-windows-store://pdp/?ProductId=9XPLQR4HWZ0B';
