/** What the window has to know of the system that it runs on. Tests may say otherwise. */
export const system = { isMac: /^Mac/.test(globalThis.navigator?.platform ?? '') };
