import type { Page, Shape } from '../../core/types/index.ts';

/** Write onto the copy of a group's member what it stands for there, so that it can be that again. */
export const copyHooks: ((page: Page, member: Shape, copy: Shape) => void)[] = [];

/** Name what else of a plain page goes onto the clipboard with some shapes, such as the phases that lanes have in their chart. */
export const alongHooks: ((page: Page, ids: readonly string[]) => readonly string[])[] = [];
