export type { App } from './app.ts';
export type { GoneHelper } from './browser/gpuProcess.ts';
export type { PreventableEvent } from './events.ts';
export type { RequestEvent, RequestRegistry } from './requests/registry.ts';
export { createShell, type Shell, type ShellOptions } from './shell.ts';
export { serveFolder, serveFrom } from './windows/content.ts';
export type { Frame } from './windows/frames.ts';
export { type GoneProcess, type Page, pageOrigin } from './windows/page.ts';
export type { ShellWindow } from './windows/window.ts';
