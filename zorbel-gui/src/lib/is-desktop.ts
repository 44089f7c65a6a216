/** Whether the page runs in a window of the desktop application, whose main process serves it, or in a web browser. */
export const isDesktop = (): boolean => "pqHost" in globalThis;
