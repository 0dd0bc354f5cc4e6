import { DISK_TASKS } from './disk.ts';
import type { Disk, DiskTasks } from './disk-process.ts';

/** Works with files in the process of a test. */
export const disk: Disk = {
  ask: (task, values, content) =>
    (DISK_TASKS as DiskTasks)[task]!(...([...values, ...(content ? [content] : [])] as never[])),
  idle: async () => {},
};
