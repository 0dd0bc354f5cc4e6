// The commands of the ribbon's tabs. Each family registers itself: it is part of the program once its file is there.
import.meta.glob(['./*.ts', '!./*.test.ts'], { eager: true });
